#pragma once

void registerMainWindow();
