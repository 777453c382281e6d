import { XmlItem, XmlPullReader } from '../../../common/base/package/xml-pull-reader'
import type { CellFormat } from '../../format/cell-format'
import type { SharedStrings } from '../../model/cells/shared-strings'

/** Lists in a workbook file to whose entries the XML of pivot tables refers by position. */
export interface FileLists {
  numberFormat(id: number): string | undefined
  numberFormatId(code: string): number
  format(index: number): Readonly<CellFormat> | undefined
  indexOfFormat(format: Readonly<CellFormat>): number
}

const slash = 0x2f

export class PivotXmlReader extends XmlPullReader {
  readonly lists: FileLists
  /** Shared strings of the workbook. Value stores refer to texts by their numbers in this list. */
  readonly strings: SharedStrings
  private readonly markup: string

  constructor(markup: string, lists: FileLists, strings: SharedStrings) {
    super(markup)
    this.markup = markup
    this.lists = lists
    this.strings = strings
  }

  /** Moves to the start of the document element. Returns false if it has a different name. */
  begins(name: string): boolean {
    return this.next() === XmlItem.ElementStart && this.name === name
  }

  /** Length of the markup: an upper limit for the number of entries in any of its lists. */
  get length(): number {
    return this.markup.length
  }

  /** Position in the markup at which the element with the last read name begins. */
  get elementStart(): number {
    return this.position - this.name.length - 1
  }

  /**
   * Value of the attribute `v` if the element has nothing else, "" if the element is empty, and undefined for other
   * elements. The reader stays at the start tag. This is the fast path for millions of elements.
   */
  get onlyValue(): string | undefined {
    const { markup, position: index } = this
    if (markup.charCodeAt(index) === slash) return ''
    if (!markup.startsWith(' v="', index)) return undefined
    const end = markup.indexOf('"', index + 4)
    return markup.charCodeAt(end + 1) === slash ? markup.slice(index + 4, end) : undefined
  }

  /** Moves from the start of an element past its end, and returns the markup of the element. */
  readElement(): string {
    return this.readFrom(this.elementStart, this.depth - 1)
  }

  textBetween(start: number, end: number): string {
    return this.markup.slice(start, end)
  }

  /** Returns another reader at the start of the next element with this name, or undefined if there is none. */
  at(name: string): PivotXmlReader | undefined {
    const start = this.markup.indexOf(`<${name}`, this.position)
    const reader = new PivotXmlReader(this.markup.slice(start), this.lists, this.strings)
    return start >= 0 && reader.begins(name) ? reader : undefined
  }

  /** Reads on until at most `depth` elements are open, and returns the markup since `start`. */
  readFrom(start: number, depth: number): string {
    while (this.depth > depth && !this.stopped) this.next()
    return this.markup.slice(start, this.position)
  }
}
