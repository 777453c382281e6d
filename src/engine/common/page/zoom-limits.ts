/** Smallest zoom of texts, slides and PDF files, in per cent. */
export const minZoom = 5
/** Largest zoom of texts, slides and PDF files, in per cent. */
export const maxZoom = 500
