// The program's own icons: lines on a square of 24 units. A new one is a name here and a row in icons.cpp.
#pragma once
#include <vector>

enum class Icon {
    none,
    check,
    chevron_down,
    chevron_up,
    close,
    controller,
    disc,
    document,
    download,
    folder,
    info,
    keyboard,
    minimise,
    pencil,
    play,
    refresh,
    save,
    settings,
    count
};

struct IconPoint {
    float x, y;
};
struct IconShape {
    struct Curve {  // cubic; a straight line has its control points at its ends
        IconPoint control1, control2, end;
    };
    struct Figure {
        IconPoint start;
        std::vector<Curve> curves;
        bool closed = false;
    };
    std::vector<Figure> figures;
    bool filled = false;
};
const IconShape& icon_shape(Icon);
