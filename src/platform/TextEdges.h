#pragma once

// Whether fonts get coloured edges on images in the format of the screen, although they ask for gray ones.
bool HasColoredTextEdges();
