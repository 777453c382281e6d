/** Record numbers in the payload of presentations. */

export const PptyTable = {
  Properties: 0,
  Presentation: 1,
  CommentAuthors: 2,
  Pictures: 3,
  TableStyles: 4,
  Themes: 5,
  Masters: 6,
  Layouts: 7,
  Slides: 8,
  NotesMasters: 9,
  Notes: 10,
  Links: 11,
} as const

/** Records inside the record of a page. Only slides have comments. */
export const PageRecord = { Common: 0, CommentsOfSlide: 4 } as const

/** Records inside `PageRecord.Common`. */
export const CommonRecord = { Background: 0, Drawings: 1 } as const

/** Records that link pages with each other, by their indexes in the tables. */
export const LinkRecord = { Masters: 0, Slides: 1, Notes: 2, NotesMasters: 3 } as const
