#pragma once

void registerScreens();
