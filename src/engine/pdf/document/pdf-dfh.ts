/** The numbers from 15,000 to 15,199: changes of PDF files, and the classes of their objects (see `ZylDFH`). */
export const PdfDFH = {
  Page: 15001,

  AddFields: 15010,
  RemoveFields: 15011,
  AddAnnotations: 15012,
  RemoveAnnotations: 15013,
  AddDrawings: 15014,
  RemoveDrawings: 15015,
  AddPages: 15016,
  RemovePages: 15017,
  File: 15018,
  Level: 15019,
} as const

/** What commands on a PDF file call their undo steps, where the history does not look at it. */
export const PdfAction = {
  Unnamed: 15101,
  Remove: 15102,
  InsertText: 15103,
  Pages: 15104,
  Drawings: 15105,
} as const
