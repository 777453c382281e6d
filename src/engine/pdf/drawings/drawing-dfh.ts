/** Numbers of drawings on the pages of PDF files, from 15,500 to 15,549 (see `ZylDFH`). */
export const PdfDrawingDFH = { Drawing: 15501 } as const
