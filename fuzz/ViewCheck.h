#pragma once

class TKnvOutMainForm;

// What a view shows must follow from what the user chose, not from what it showed before. So each open plot,
// table and chart is compared with its stored view, and with the same in the project as if it were opened
// just now. What differs is a find. SORVIK_GALLERY=folder keeps both pictures.
void CheckViews(TKnvOutMainForm& Form);
