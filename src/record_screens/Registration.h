#pragma once

void registerRecordScreens();
