import { XmlItem, XmlPullReader } from '../../../common/base/package/xml-pull-reader'
import type { CellFormat } from '../../format/cell-format'
import type { SharedStrings } from '../../model/cells/shared-strings'

/** The lists of a workbook's file that the XML of its pivot tables names places of. */
export interface FileLists {
  numberFormat(id: number): string | undefined
  numberFormatId(code: string): number
  format(place: number): Readonly<CellFormat> | undefined
  placeOfFormat(format: Readonly<CellFormat>): number
}

const slash = 0x2f

export class PivotXmlReader extends XmlPullReader {
  readonly lists: FileLists
  /** The workbook's: stores of values hold the numbers that texts have there. */
  readonly strings: SharedStrings
  private readonly markup: string

  constructor(markup: string, lists: FileLists, strings: SharedStrings) {
    super(markup)
    this.markup = markup
    this.lists = lists
    this.strings = strings
  }

  /** Goes to the start of the document element; false when it has another name. */
  begins(name: string): boolean {
    return this.next() === XmlItem.ElementStart && this.name === name
  }

  /** No list in it has more entries. */
  get length(): number {
    return this.markup.length
  }

  /** Where the element begins whose name was read last. */
  get elementStart(): number {
    return this.place - this.name.length - 1
  }

  /**
   * The `v` of an element that has nothing else, or an empty text where it has nothing at all; undefined for other elements. The reader
   * stays at the start: there are millions of them, and this is the quick way.
   */
  get onlyValue(): string | undefined {
    const { markup, place } = this
    if (markup.charCodeAt(place) === slash) return ''
    if (!markup.startsWith(' v="', place)) return undefined
    const end = markup.indexOf('"', place + 4)
    return markup.charCodeAt(end + 1) === slash ? markup.slice(place + 4, end) : undefined
  }

  /** Goes from the start of an element behind its end, and answers it as it stands in the text. */
  takeElement(): string {
    return this.takeFrom(this.elementStart, this.depth - 1)
  }

  textBetween(start: number, end: number): string {
    return this.markup.slice(start, end)
  }

  /** Another reader at the start of the first element of this name; undefined when there is none. */
  at(name: string): PivotXmlReader | undefined {
    const start = this.markup.indexOf(`<${name}`, this.place)
    const reader = new PivotXmlReader(this.markup.slice(start), this.lists, this.strings)
    return start >= 0 && reader.begins(name) ? reader : undefined
  }

  /** Goes on until no more than `depth` elements are open, and answers the text since `start`. */
  takeFrom(start: number, depth: number): string {
    while (this.depth > depth && !this.stopped) this.next()
    return this.markup.slice(start, this.place)
  }
}
