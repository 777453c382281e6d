/** Kinds of fields. The numbers are stored in the data that users exchange. */
export const FieldKind = {
  /** Any other kind. The text and the old result of such a field are kept. */
  Other: 0,
  MergeField: 1,
  Page: 2,
  NumPages: 3,
  FormText: 4,
  Toc: 5,
  PageRef: 6,
  Ask: 7,
  Ref: 8,
  Hyperlink: 9,
  Time: 10,
  Date: 11,
  Formula: 12,
  Seq: 13,
  StyleRef: 14,
  NoteRef: 15,
  AddIn: 16,
} as const
export type FieldKind = (typeof FieldKind)[keyof typeof FieldKind]

interface InstructionRow {
  readonly kind: FieldKind
  /** Keyword that is written for the kind. */
  readonly keyword: string
  /** Another keyword that is accepted when reading. */
  readonly alias?: string
  /** Letters of the switches that take an argument, in addition to `formatSwitches`. */
  readonly switchesWithArgument?: string
  /** Whether everything before the first switch is a single expression. */
  readonly isExpression?: boolean
}

export const instructionRows: readonly InstructionRow[] = [
  { kind: FieldKind.MergeField, keyword: 'MERGEFIELD', switchesWithArgument: 'bf' },
  { kind: FieldKind.Page, keyword: 'PAGE' },
  { kind: FieldKind.NumPages, keyword: 'NUMPAGES' },
  { kind: FieldKind.FormText, keyword: 'FORMTEXT' },
  { kind: FieldKind.Toc, keyword: 'TOC', switchesWithArgument: 'abcdflnopst' },
  { kind: FieldKind.PageRef, keyword: 'PAGEREF' },
  { kind: FieldKind.Ask, keyword: 'ASK', switchesWithArgument: 'd' },
  { kind: FieldKind.Ref, keyword: 'REF', switchesWithArgument: 'd' },
  { kind: FieldKind.Hyperlink, keyword: 'HYPERLINK', switchesWithArgument: 'lot' },
  { kind: FieldKind.Time, keyword: 'TIME' },
  { kind: FieldKind.Date, keyword: 'DATE' },
  { kind: FieldKind.Formula, keyword: '=', alias: 'FORMULA', isExpression: true },
  { kind: FieldKind.Seq, keyword: 'SEQ', switchesWithArgument: 'rs' },
  { kind: FieldKind.StyleRef, keyword: 'STYLEREF' },
  { kind: FieldKind.NoteRef, keyword: 'NOTEREF' },
  { kind: FieldKind.AddIn, keyword: 'ADDIN' },
]

/** Switches for the format of the result, which every field can have: "*" for text, "#" for numbers, "@" for dates. */
export const formatSwitches = '*#@'

const byKeyword = new Map(
  instructionRows.flatMap(row => [row.keyword, row.alias ?? row.keyword].map(keyword => [keyword, row] as const)),
)

export function findInstructionRow(keyword: string): InstructionRow | undefined {
  return byKeyword.get(keyword.toUpperCase())
}
