/** Numbers of the changes to PDF files and of the classes of their objects, from 15,000 to 15,199 (see `ZylDFH`). */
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

/** Descriptions of undo steps in PDF files. The history doesn't treat any of them specially. */
export const PdfAction = {
  Unnamed: 15101,
  Remove: 15102,
  InsertText: 15103,
  Pages: 15104,
  Drawings: 15105,
} as const
