/** Kinds of items that `XmlPullReader.next` returns. */
export const XmlItem = { Finished: 0, Text: 1, ElementStart: 2, ElementEnd: 3 } as const

export type XmlItem = (typeof XmlItem)[keyof typeof XmlItem]

/** An element whose end has not been read yet. */
interface OpenElement {
  readonly name: string
  readonly depth: number
  readonly outer: OpenElement | undefined
}

/**
 * Reads an XML text item by item. It never throws: reading ends at the first syntax error. Comments, instructions and
 * document types are skipped, so entities that they define are unknown.
 */
export class XmlPullReader {
  /** Name of the last element or attribute. */
  name = ''
  /** The last text or attribute value as written in the file. `decodeXmlText` replaces its entities. */
  text = ''
  /** Whether the reader is inside a start tag, which can have more attributes. */
  inStartTag = false
  /** Whether the last start tag ended with "/>". `next` still returns the end of such an element as a separate item. */
  isEmptyElement = false
  /** Whether reading has ended. */
  stopped = false
  /** Whether the whole text was read and every element was closed. */
  isComplete = false
  private readonly source: string
  private index = 0
  private open: OpenElement | undefined

  constructor(source: string) {
    this.source = source
  }

  /** Number of open elements. An element is open from its start until its end has been read. */
  get depth(): number {
    return this.open?.depth ?? 0
  }

  /** Number of characters that have been read. */
  get position(): number {
    return this.index
  }

  /** Moves to the next start or end of an element, or to the complete text before it, and returns its kind. */
  next(): XmlItem {
    while (this.passAttribute() >= 0);
    if (this.isEmptyElement) return this.endElement()

    const { source } = this
    let text = ''
    while (!this.stopped) {
      const start = this.index
      const tag = source.indexOf('<', start)
      // Text outside the document element is not allowed.
      if (!this.open && source.slice(start, tag < 0 ? undefined : tag).trim() !== '') return this.stop()
      if (tag < 0) return this.stop(!this.open && this.name !== '')
      if (tag > start && this.open) text += source.slice(start, tag)
      this.index = tag + 1
      if (this.passMark('!')) {
        text += this.passDeclaration()
      } else if (this.passMark('?')) {
        this.goBehind('?>')
      } else if (text !== '') {
        this.index = tag
        this.text = text
        return XmlItem.Text
      } else {
        return this.passMark('/') ? this.readEndTag() : this.readStartTag()
      }
    }
    return XmlItem.Finished
  }

  /** Reads the next attribute of the start tag into `name` and `text`. Returns false if there are no more. */
  readAttribute(): boolean {
    const start = this.index
    const equals = this.passAttribute()
    if (equals < 0) return false
    this.name = this.source.slice(start, equals).trim()
    this.text = this.source.slice(this.quoteBehind(equals) + 1, this.index - 1)
    return true
  }

  /** Returns the remaining attributes of the start tag by name. The values are as written in the file. */
  readAttributes(): Map<string, string> {
    const { name, text } = this
    const attributes = new Map<string, string>()
    while (this.readAttribute()) attributes.set(this.name, this.text)
    this.name = name
    this.text = text
    return attributes
  }

  /**
   * Moves to the next child of the element at `depth`, however much of the previous child was read. Returns false if
   * the element has ended. To read all children, store `reader.depth` first and call `nextChild` with it until it
   * returns false.
   */
  nextChild(depth: number): boolean {
    while (this.depth >= depth) {
      const item = this.next()
      if (item === XmlItem.Finished) return false
      if (item === XmlItem.ElementStart && this.depth === depth + 1) return true
    }
    return false
  }

  /** Moves past the end of the innermost open element. Returns false if the text doesn't contain this end. */
  skipElement(): boolean {
    const { depth } = this
    while (this.depth >= depth && this.next() !== XmlItem.Finished);
    return this.depth < depth
  }

  /** Returns a copy of the reader's state for `restore`. */
  save(): Readonly<XmlPullReader> {
    return Object.assign(new XmlPullReader(this.source), this)
  }

  restore(savedReader: Readonly<XmlPullReader>): void {
    Object.assign(this, savedReader)
  }

  /** Moves past the next attribute and returns the index of its "=", or -1 if the start tag has no more. */
  private passAttribute(): number {
    if (!this.inStartTag) return -1
    const { source } = this
    for (let i = this.index; i < source.length; i++) {
      const code = source.charCodeAt(i)
      if (code === lessThan) break
      if (code === equalsSign) {
        const quote = this.quoteBehind(i)
        const mark = source.charAt(quote)
        const end = mark === '"' || mark === "'" ? source.indexOf(mark, quote + 1) : -1
        if (end < 0) break
        this.index = end + 1
        return i
      }
      const isEmpty = code === slash && source.charCodeAt(i + 1) === greaterThan
      if (isEmpty || code === greaterThan) {
        this.index = isEmpty ? i + 2 : i + 1
        this.inStartTag = false
        this.isEmptyElement = isEmpty
        return -1
      }
    }
    this.stop()
    return -1
  }

  private quoteBehind(equals: number): number {
    let quote = equals + 1
    while (isSpace(this.source.charCodeAt(quote))) quote++
    return quote
  }

  private readStartTag(): XmlItem {
    const { source, index: start, open: outer } = this
    let end = start
    while (end < source.length && !endsName(source.charCodeAt(end))) end++
    if (end === start || end === source.length) return this.stop()
    this.name = source.slice(start, end)
    this.open = { name: this.name, depth: this.depth + 1, outer }
    this.index = end
    this.inStartTag = true
    return XmlItem.ElementStart
  }

  private readEndTag(): XmlItem {
    const start = this.index
    this.goBehind('>')
    const name = this.source.slice(start, this.index - 1).trimEnd()
    return this.open?.name === name && !this.stopped ? this.endElement() : this.stop()
  }

  private endElement(): XmlItem {
    this.isEmptyElement = false
    this.name = this.open?.name ?? ''
    this.open = this.open?.outer
    return XmlItem.ElementEnd
  }

  /**
   * Skips a construct that begins with "<!". Returns the text of a CDATA section, escaped like ordinary text, or "" for
   * other constructs.
   */
  private passDeclaration(): string {
    if (this.passMark('--')) {
      this.goBehind('-->')
    } else if (this.passMark('[CDATA[')) {
      const start = this.index
      this.goBehind(']]>')
      if (this.open) return this.source.slice(start, this.index - 3).replaceAll('&', '&amp;')
      this.stop()
    } else {
      this.passDocumentType()
    }
    return ''
  }

  /**
   * Skips a document type. Its inner part, in brackets, contains further declarations. Quotes inside comments are
   * ignored.
   */
  private passDocumentType(): void {
    let isInside = false
    while (!this.stopped) {
      const character = this.source.charAt(this.index++)
      if (character === '') this.stop()
      else if (character === '"' || character === "'") this.goBehind(character)
      else if (character === '<' && this.passMark('!--')) this.goBehind('-->')
      else if (character === '<' && this.passMark('?')) this.goBehind('?>')
      else if (character === '[') isInside = true
      else if (character === ']') isInside = false
      else if (character === '>' && !isInside) return
    }
  }

  private passMark(mark: string): boolean {
    const isThere = this.source.startsWith(mark, this.index)
    if (isThere) this.index += mark.length
    return isThere
  }

  private goBehind(mark: string): void {
    const at = this.source.indexOf(mark, this.index)
    if (at < 0) this.stop()
    else this.index = at + mark.length
  }

  private stop(isComplete = false): XmlItem {
    this.stopped = true
    this.isComplete = isComplete
    this.inStartTag = false
    return XmlItem.Finished
  }
}

const slash = 0x2f
const lessThan = 0x3c
const equalsSign = 0x3d
const greaterThan = 0x3e

function isSpace(code: number): boolean {
  return code === 0x20 || (code >= 9 && code <= 13)
}

function endsName(code: number): boolean {
  return code === greaterThan || code === slash || code === lessThan || isSpace(code)
}
