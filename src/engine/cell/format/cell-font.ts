import { bool, double, enumeration, string } from '../../common/base/records/records'
import { cellColor } from './cell-colors'
import { styleRecord } from './style-record'

/** Whether the font follows that of the theme. */
export const FontScheme = { major: 0, minor: 1, none: 2 } as const
export type FontScheme = (typeof FontScheme)[keyof typeof FontScheme]

export const CellUnderline = { double: 0, doubleAccounting: 1, none: 2, single: 3, singleAccounting: 4 } as const
export type CellUnderline = (typeof CellUnderline)[keyof typeof CellUnderline]

export const CellVertAlign = { baseline: 0, subscript: 1, superscript: 2 } as const
export type CellVertAlign = (typeof CellVertAlign)[keyof typeof CellVertAlign]

/** The font of cells and of text runs in them. The rows stand in the order of the property ids. */
export class CellFont extends styleRecord({
  name: string,
  scheme: enumeration(FontScheme),
  /** In points. */
  size: double,
  bold: bool,
  italic: bool,
  underline: enumeration(CellUnderline),
  strike: bool,
  color: cellColor,
  vertAlign: enumeration(CellVertAlign),
  /** The run only takes up the width of its text. */
  skip: bool,
  /** The run is repeated until the cell is full. */
  repeat: bool,
}) {}
