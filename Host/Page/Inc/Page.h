#pragma once

// The host's page: everything that users of the room need.

#include <AnalysisCallback.h>
#include <DocumentRegions.h>
#include <ExtractedObjects.h>
#include <ObjectsExtraction.h>
#include <PageBuilder.h>
#include <PageGrayImage.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PagePlacement.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <TextLayer.h>
