// The taps of the filters that are one convolution.
#pragma once

#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/kernels/neighbours/convolution_kernel.h"

TConvolutionKernel BuildKernel(const CustomParameters& parameters);
// A cone towards the light and a hollow one opposite it, so that flat places become mid-grey.
TConvolutionKernel BuildKernel(const EmbossParameters& parameters);
// Fragment: four copies of the picture, moved apart.
TConvolutionKernel BuildKernel(NoParameters);
