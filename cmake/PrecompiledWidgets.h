// Headers that nearly every window reads, compiled once for all libraries with widgets.
#pragma once

#include "Precompiled.h"

#include <QAction>
#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QLabel>
#include <QMenu>
#include <QPainter>
#include <QPushButton>
#include <QWidget>
