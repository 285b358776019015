#pragma once

#include <CoordinatesConverters.h>
#include <DetectedObjects.h>
#include <Images.h>
#include <ImageServices.h>
#include <Metadata.h>
#include <Region.h>
#include <RleData.h>
#include <Transformers.h>
