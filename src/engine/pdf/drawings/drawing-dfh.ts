/** The numbers from 15,500 to 15,549: drawings on the pages of PDF files (see `ZylDFH`). */
export const PdfDrawingDFH = { Drawing: 15501 } as const
