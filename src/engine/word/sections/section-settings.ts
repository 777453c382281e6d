import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { bool, double, enumeration, int32, Kind, list, nested, part, record } from '../../common/base/records/records'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { CBorder, noBorder } from '../text/props/shading-border-measure'

/** One of several names. */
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

/** Where notes stand; the first and the third are for footnotes, the others for endnotes. */
type NotePosition = 'beneathText' | 'docEnd' | 'pgBottom' | 'sectEnd'

/** When numbers of notes and lines begin anew. */
export const NumberRestart = { Continuous: 0, EachSection: 1, EachPage: 2 } as const
export type NumberRestart = (typeof NumberRestart)[keyof typeof NumberRestart]

export const PageOrientation = { Portrait: 0, Landscape: 1 } as const
export type PageOrientation = (typeof PageOrientation)[keyof typeof PageOrientation]

/** In mm, as are all lengths of a section. */
export class CPageSize extends record({
  w: double.default(210),
  h: double.default(297),
  orient: enumeration(PageOrientation).default(PageOrientation.Portrait),
}) {}

/** From the edges of the page to the text; a negative one holds exactly, also where a header reaches further. */
export class CPageMargins extends record({
  left: double.default(25.4),
  top: double.default(25.4),
  right: double.default(25.4),
  bottom: double.default(25.4),
  /** From the page's edge to the header and the footer. */
  header: double.default(12.5),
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
  /** The distances of the borders are those to the page's edge, not those to the text. */
  isFromPage: bool.default(false),
  isBehindText: bool.default(false),
}) {}

export class CPageNumbering extends record({
  /** The number of the section's first page; below 0, the numbers go on. */
  start: int32.default(-1),
  format: enumeration(NumberingFormat).default(NumberingFormat.decimal),
}) {}

export class CSectionColumn extends record({
  w: double.default(0),
  /** Between this column and the next one. */
  space: double.default(0),
}) {}

export class CSectionColumns extends record({
  equalWidth: bool.default(true),
  num: int32.default(1),
  space: double.default(12.5),
  /** A line stands between the columns. */
  sep: bool.default(false),
  /** Of columns that are not equally wide. */
  cols: list(nested(CSectionColumn)).default([]),
}) {}

export class CNoteSettings extends record({
  numFmt: enumeration(NumberingFormat),
  numRestart: enumeration(NumberRestart),
  numStart: int32,
  pos: new NameKind<NotePosition>(['beneathText', 'docEnd', 'pgBottom', 'sectEnd']),
}) {}

export class CLineNumbering extends record({
  /** Numbers stand at lines whose number is a multiple of it. */
  countBy: int32.default(1),
  start: int32.default(1),
  /** From the text; undefined: by the number of columns. */
  distance: double,
  restart: enumeration(NumberRestart).default(NumberRestart.EachPage),
}) {}

/** What a section says of its pages, as it is stored. What is not set has its default. */
export class CSectionSettings extends record({
  type: new NameKind<SectionType>(sectionTypes).default('nextPage'),
  pgSz: part(CPageSize),
  pgMar: part(CPageMargins),
  pgBorders: part(CPageBorders),
  pgNumType: part(CPageNumbering),
  /** The section's first page has a header and a footer of its own. */
  titlePg: bool.default(false),
  /** The gutter lies on the right. */
  rtlGutter: bool.default(false),
  cols: part(CSectionColumns),
  footnotePr: part(CNoteSettings),
  endnotePr: part(CNoteSettings),
  lnNumType: nested(CLineNumbering),
}) {}
