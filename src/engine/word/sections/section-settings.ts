import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { bool, double, enumeration, int32, Kind, list, nested, part, record } from '../../common/base/records/records'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { CBorder, noBorder } from '../text/props/shading-border-measure'

/** Type of a setting that is one of several names. It is stored as the index of the name. */
class NameKind<Name extends string> extends Kind<Name> {
  private readonly names: readonly Name[]

  constructor(names: readonly Name[]) {
    super()
    this.names = names
  }

  write(stream: MemoryStream, name: Name): void {
    stream.writeByte(this.names.indexOf(name))
  }

  read(stream: BinaryStreamReader): Name | undefined {
    return this.names[stream.readByte()]
  }

  override fromPlain(plain: unknown): Name | undefined {
    return this.names.find(name => name === plain)
  }
}

/** Where a section begins. */
export type SectionType = 'nextPage' | 'oddPage' | 'evenPage' | 'continuous' | 'nextColumn'
export const sectionTypes: readonly SectionType[] = ['nextPage', 'oddPage', 'evenPage', 'continuous', 'nextColumn']

/** Where notes are placed. "beneathText" and "pgBottom" are for footnotes, the others for endnotes. */
type NotePosition = 'beneathText' | 'docEnd' | 'pgBottom' | 'sectEnd'

/** When the numbers of notes or lines restart. */
export const NumberRestart = { Continuous: 0, EachSection: 1, EachPage: 2 } as const
export type NumberRestart = (typeof NumberRestart)[keyof typeof NumberRestart]

export const PageOrientation = { Portrait: 0, Landscape: 1 } as const
export type PageOrientation = (typeof PageOrientation)[keyof typeof PageOrientation]

/** Width, height and orientation of a page. All lengths in sections are in mm. */
export class CPageSize extends record({
  w: double.default(210),
  h: double.default(297),
  orient: enumeration(PageOrientation).default(PageOrientation.Portrait),
}) {}

/**
 * Distances from the edges of the page to the text, in mm. A negative margin is exact, even if a header or footer needs
 * more room.
 */
export class CPageMargins extends record({
  left: double.default(25.4),
  top: double.default(25.4),
  right: double.default(25.4),
  bottom: double.default(25.4),
  /** Distance from the top edge of the page to the header. */
  header: double.default(12.5),
  /** Distance from the bottom edge of the page to the footer. */
  footer: double.default(12.5),
  gutter: double.default(0),
}) {}

const border = nested(CBorder).default(noBorder)

export const BorderPages = { All: 0, First: 1, NotFirst: 2 } as const
export type BorderPages = (typeof BorderPages)[keyof typeof BorderPages]

export class CPageBorders extends record({
  left: border,
  top: border,
  right: border,
  bottom: border,
  pages: enumeration(BorderPages).default(BorderPages.All),
  /** Whether the borders are placed relative to the edges of the page instead of the text. */
  isFromPage: bool.default(false),
  isBehindText: bool.default(false),
}) {}

export class CPageNumbering extends record({
  /** Page number on the first page of the section. If negative, the numbers continue from the previous section. */
  start: int32.default(-1),
  format: enumeration(NumberingFormat).default(NumberingFormat.decimal),
}) {}

export class CSectionColumn extends record({
  w: double.default(0),
  /** Space between this column and the next one, in mm. */
  space: double.default(0),
}) {}

export class CSectionColumns extends record({
  equalWidth: bool.default(true),
  num: int32.default(1),
  space: double.default(12.5),
  /** Whether there is a line between the columns. */
  sep: bool.default(false),
  /** Widths and spaces of the columns, if `equalWidth` is false. */
  cols: list(nested(CSectionColumn)).default([]),
}) {}

export class CNoteSettings extends record({
  numFmt: enumeration(NumberingFormat),
  numRestart: enumeration(NumberRestart),
  numStart: int32,
  pos: new NameKind<NotePosition>(['beneathText', 'docEnd', 'pgBottom', 'sectEnd']),
}) {}

export class CLineNumbering extends record({
  /** Only line numbers that are multiples of this value are shown. */
  countBy: int32.default(1),
  start: int32.default(1),
  /** Distance from the text to the numbers. If undefined, it depends on the number of columns. */
  distance: double,
  restart: enumeration(NumberRestart).default(NumberRestart.EachPage),
}) {}

/** Page settings of a section as they are stored. Missing settings have their default values. */
export class CSectionSettings extends record({
  type: new NameKind<SectionType>(sectionTypes).default('nextPage'),
  pgSz: part(CPageSize),
  pgMar: part(CPageMargins),
  pgBorders: part(CPageBorders),
  pgNumType: part(CPageNumbering),
  /** Whether the first page of the section has its own header and footer. */
  titlePg: bool.default(false),
  /** Whether the gutter is on the right. */
  rtlGutter: bool.default(false),
  cols: part(CSectionColumns),
  footnotePr: part(CNoteSettings),
  endnotePr: part(CNoteSettings),
  lnNumType: nested(CLineNumbering),
}) {}
