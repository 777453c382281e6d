/** The binary form of paragraphs in shapes. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { SharedReading } from '../../base/records/forms'
import { string, type FieldRecord, type Kind } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { CHyperlinkSpec } from '../../drawing/format/hyperlink'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CInlineContainer } from '../../../word/text/containers/inline-container'
import { CSimpleField } from '../../../word/text/containers/simple-field'
import { FieldKind } from '../../../word/text/fields/instruction-rows'
import { BreakKind, type ParagraphItem } from '../../../word/text/item-contract'
import { isSelfLaid } from '../../../word/text/layout/self-laid-item'
import { correctContent } from '../../../word/text/paragraph/content-correction'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { endRunOf } from '../../../word/text/paragraph/paragraph-content'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import { noRunProps } from '../../../word/text/run/recorded-run-props'
import type { CRunElement } from '../../../word/text/run/run-element'
import { textElements } from '../../../word/text/run/run-content'
import { CRunBreak, CRunTab } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import { mathParaWriter, readMathPara } from '../math/equation-forms'
import { KeptItem } from './kept-item'
import { CTextLook, storedTextLook, storedTextParagraphProps, storedTextProps } from './text-records'

const paragraphChild = { Props: 0, MarkProps: 1, Items: 2 } as const
/**
 * `readItems` treats the range from Run to Field as text items and everything outside it as an
 * equation or an unknown record. A new type must respect that range.
 */
const itemType = { Run: 1, LineBreak: 2, Field: 3, MathPara: 4 } as const
const itemAttribute = { Text: 0, Kind: 1, Id: 2 } as const
/**
 * Child record of an item that holds its format and its link.
 */
const itemProps = 0

// Writing

/**
 * Writes each shared record once and copies its bytes later, because texts have few formats. An instance serves a
 * single file.
 */
class SharedWriting<Value extends FieldRecord> {
  private readonly form: Kind<Value, unknown>
  /**
   * Keyed by object identity, so equal but separate objects are each written in full once. A value
   * must not change after its first write, or the old bytes would be repeated.
   */
  private readonly written = new Map<Readonly<Value>, Uint8Array>()

  constructor(form: Kind<Value, unknown>) {
    this.form = form
  }

  /**
   * The first call runs the form and keeps the bytes between the two positions: a value written
   * from 100 to 140 leaves 40 bytes to repeat. This works only for forms whose bytes don't depend
   * on their place in the stream.
   */
  write(stream: MemoryStream, value: Readonly<Value>): void {
    const known = this.written.get(value)
    if (known) return stream.writeBytes(known)
    const start = stream.pos
    this.form.write(stream, value)
    this.written.set(value, stream.data.slice(start, stream.pos))
  }
}

/**
 * The two arguments of a field that are stored as attributes next to its text.
 */
interface StoredField {
  readonly kind: string
  readonly id: string | undefined
}

/**
 * Writes paragraphs as optional properties, optional mark properties and a flat list of items.
 * Containers have no record of their own: their runs join the same list, and a hyperlink is
 * repeated on each of its items. Use one instance for a whole file, so that formats are shared
 * between paragraphs.
 */
export class ParagraphWriter {
  private readonly runProps = new SharedWriting(storedTextProps)
  private readonly paragraphProps = new SharedWriting<CParagraphProps>(storedTextParagraphProps)

  write(stream: MemoryStream, paragraph: CParagraph): void {
    const { pr, markPr, content } = paragraph
    const writer = new DrawingBinaryWriter(stream)
    if (pr.hasAny()) writer.writeChild(paragraphChild.Props, pr, () => this.paragraphProps.write(stream, pr))
    if (markPr.hasAny()) writer.writeChild(paragraphChild.MarkProps, markPr, () => this.runProps.write(stream, markPr))
    writer.startRecord(paragraphChild.Items)
    // The number of items is known only after they are written, so four bytes are left free and
    // filled in afterwards.
    const countPosition = stream.pos
    stream.skip(4)
    const count = this.writeItems(writer, content)
    const end = stream.pos
    stream.seek(countPosition)
    stream.writeInt32(count)
    // Goes back behind the items before the record is closed. Otherwise, whatever is written next
    // would overwrite them.
    stream.seek(end)
    writer.endRecord()
  }

  /** Returns the number of records that were written. */
  private writeItems(writer: DrawingBinaryWriter, items: readonly ParagraphItem[], link?: CHyperlinkSpec): number {
    // The order of the checks matters. Links, fields and equations need their own handling before
    // the general container branch, which only writes the content. A link inside another one
    // replaces the outer link for its items.
    let count = 0
    for (const item of items) {
      if (item instanceof CTextRun) count += this.writeRun(writer, item, link)
      else if (item instanceof CHyperlinkContainer) count += this.writeItems(writer, item.content, linkOf(item))
      else if (item instanceof CSimpleField && item.kind === FieldKind.Other) {
        // The first argument is the kind and the second the id, the order in which `createField`
        // puts them back. Without arguments the kind is empty.
        const [kind = '', id] = item.args
        // A field record has room for one format, so the first run directly inside the field
        // supplies it.
        const run = item.content.find(child => child instanceof CTextRun)
        this.writeItem(writer, itemType.Field, textOf(item), run?.pr, link, { kind, id })
        count++
      } else if (isSelfLaid(item) && this.writeEquation(writer, item)) count++
      else if (item instanceof CInlineContainer) count += this.writeItems(writer, item.content, link)
    }
    return count
  }

  /**
   * Returns false, with nothing written, if `mathParaWriter` gives no writer for the item. The
   * caller then tries to write it as an ordinary container.
   */
  private writeEquation(writer: DrawingBinaryWriter, equation: ParagraphItem): boolean {
    const { stream } = writer
    const props = new BinaryCommonWriter(stream)
    const write = mathParaWriter(
      {
        stream,
        isDrawing: true,
        // Uses the same store as ordinary runs, so a format that occurs in text and in equations
        // is encoded once.
        writeRunProps: (type, pr) => {
          if (pr.hasAny()) props.writeItem(type, () => this.runProps.write(stream, pr))
        },
      },
      equation,
    )
    if (write) writer.writeChild(itemType.MathPara, equation, write)
    return write !== undefined
  }

  /**
   * Splits a run at line breaks and kept records. The elements a, b, line break, c give a text
   * record "ab", a break record and a text record "c", so the result is 3. A run without content
   * gives 0.
   */
  private writeRun(writer: DrawingBinaryWriter, { elements, pr }: CTextRun, link?: CHyperlinkSpec): number {
    let count = 0
    let text = ''
    // Does nothing without collected text, so a break at the start of a run or two breaks in a row
    // leave no empty records.
    const finishText = (): void => {
      if (text === '') return
      this.writeItem(writer, itemType.Run, text, pr, link)
      text = ''
      count++
    }
    for (const element of elements) {
      text += textOfElement(element)
      if (element instanceof KeptItem) {
        finishText()
        // Puts a record that wasn't understood on reading back under its old type, byte for byte.
        writer.writeChild(element.type, element.body, body => writer.stream.writeBytes(body))
        count++
      }
      // Only a line break ends the collected text; after other elements it goes on in the same
      // record.
      if (!(element instanceof CRunBreak) || element.breakKind !== BreakKind.Line) continue
      finishText()
      this.writeItem(writer, itemType.LineBreak, undefined, pr, link)
      count++
    }
    finishText()
    return count
  }

  /**
   * Writes one item: attributes first, then at most one child with the look. A line break passes
   * undefined as its text, and only fields pass `field`.
   */
  private writeItem(
    writer: DrawingBinaryWriter,
    type: number,
    text: string | undefined,
    pr: Readonly<CRunProps> | undefined,
    link: CHyperlinkSpec | undefined,
    field?: StoredField,
  ): void {
    const { stream } = writer
    writer.startRecord(type)
    writer.startAttributes()
    writer.writeAttribute(itemAttribute.Text, string, text)
    writer.writeAttribute(itemAttribute.Kind, string, field?.kind)
    writer.writeAttribute(itemAttribute.Id, string, field?.id)
    writer.endAttributes()
    // A link is stored together with the format, even if the format is empty. The combined look is
    // a new object each time, so the identity-based store couldn't find it again.
    if (link) writer.writeChild(itemProps, link, () => storedTextLook.write(stream, new CTextLook({ pr, link })))
    else if (pr?.hasAny()) writer.writeChild(itemProps, pr, () => this.runProps.write(stream, pr))
    writer.endRecord()
  }
}

/**
 * Tabs are recognized by class. Other elements count only if they have a code point, and one above
 * 0xFFFF becomes two UTF-16 units.
 */
function textOfElement(element: CRunElement): string {
  if (element instanceof CRunTab) return '\t'
  return element.codePoint === undefined ? '' : String.fromCodePoint(element.codePoint)
}

/**
 * Joins the text of nested containers in reading order. Items that are neither containers nor runs
 * add nothing.
 */
function textOf({ content }: CInlineContainer): string {
  const texts = content.map(item => {
    if (item instanceof CInlineContainer) return textOf(item)
    return item instanceof CTextRun ? item.elements.map(textOfElement).join('') : ''
  })
  return texts.join('')
}

/** Returns a link as files have it, with the address and the anchor in one text: "address#anchor". */
function linkOf({ address = '', anchor, tooltip }: CHyperlinkContainer): CHyperlinkSpec {
  // Address "page" with anchor "top" gives "page#top". An anchor alone gives "#top", which
  // `createLink` recognizes by its first character.
  return new CHyperlinkSpec({ id: anchor === undefined ? address : `${address}#${anchor}`, tooltip })
}

/**
 * Only a leading "#" makes an anchor. "page#top" stays whole as the address, and `linkOf` writes
 * it back as the same text.
 */
function createLink({ id = '', tooltip }: CHyperlinkSpec): CHyperlinkContainer {
  return new CHyperlinkContainer(id.startsWith('#') ? { anchor: id.slice(1), tooltip } : { address: id, tooltip })
}

// Reading

/** Reads the paragraphs of one file. */
export class ParagraphReader {
  /**
   * `readItems` compares looks by identity to join runs, so it relies on repeated formats coming
   * back as the same object. A look that can't be read becomes an empty one.
   */
  private readonly looks = new SharedReading<CTextLook>({
    read: (stream, length) => storedTextLook.read(stream, length) ?? new CTextLook(),
  })
  private readonly paragraphProps = new SharedReading<CParagraphProps>(storedTextParagraphProps)

  /** Reads into a new paragraph, up to the end of the stream. */
  read(stream: BinaryStreamReader, paragraph: CParagraph): void {
    const reader = new BinaryCommonReader(stream)
    reader.readRecords(stream.bytesLeft, (type, length) => {
      if (type === paragraphChild.Props) paragraph.pr = this.paragraphProps.read(stream, length)
      else if (type === paragraphChild.MarkProps) {
        paragraph.markPr = this.readRunProps(stream, length)
        // The run at the end of the paragraph has its own format, which must follow that of the
        // mark.
        const endRun = endRunOf(paragraph)
        if (endRun) endRun.pr = paragraph.markPr
      } else if (type === paragraphChild.Items) {
        // Skips the stored count; items are read until the bytes of this record are used up.
        stream.skip(4)
        const items = this.readItems(stream)
        paragraph.fill(items)
        // Paragraphs made only of text runs need no correction, which spares the usual case the
        // work.
        if (!items.every(isTextRun)) correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
      } else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
  }

  /**
   * Reads a format through the look form, although the writer used the form for plain properties,
   * so both forms must stay compatible. A link in the data is ignored here.
   */
  readRunProps(stream: BinaryStreamReader, length: number): Readonly<CRunProps> {
    return this.looks.read(stream, length).pr ?? noRunProps
  }

  private readItems(stream: BinaryStreamReader): readonly ParagraphItem[] {
    const items: ParagraphItem[] = []
    // The hyperlink container that is still open, so that neighbouring items with equal links end
    // up in one container.
    let links: { readonly link: Readonly<CHyperlinkSpec>; readonly container: CHyperlinkContainer } | undefined
    // The latest text or break record, which the next one may continue. Undefined means that a new
    // run must start.
    let last: { readonly type: number; readonly run: CTextRun; readonly look: Readonly<CTextLook> } | undefined
    new BinaryCommonReader(stream).readRecords(stream.bytesLeft, (type, length) => {
      if (type < itemType.Run || type > itemType.Field) {
        // An equation or unknown record ends the open link and run, so text after it can't be
        // moved in front of it.
        links = last = undefined
        const equations = type === itemType.MathPara ? this.readEquations(stream, length) : undefined
        if (equations) {
          items.push(...equations)
          return ReadResult.ReadOk
        }
        stream.pictures?.keepAll?.()
        // The record survives as raw bytes in a run of its own, and `writeRun` returns it to the
        // file. After a failed equation this needs the stream to be back at the start of the body.
        const keptRun = new CTextRun()
        keptRun.fill([new KeptItem(type, stream.readBytes(length))])
        items.push(keptRun)
        return ReadResult.ReadOk
      }
      const { text, kind, id, look } = this.readItem(stream)
      const { link, pr = noRunProps } = look
      // An item without a link, or with a different one, closes the container.
      if (links && !(link && links.link.isEqual(link))) links = undefined
      if (link && !links) {
        links = { link, container: createLink(link) }
        items.push(links.container)
        // Text in a new container must not be added to a run outside it.
        last = undefined
      }
      const isBreak = type === itemType.LineBreak
      const elements = isBreak ? [new CRunBreak(BreakKind.Line)] : textElements(text)
      // Files split a run at its line breaks, so the parts are joined again.
      if (last?.look === look && type !== itemType.Field && (isBreak || last.type === itemType.LineBreak)) {
        // "ab", a break and "c" with the same look become one run again. Two text records in a row
        // stay separate runs, because only a break connects them.
        last.run.fill(elements)
        // Remembers whether a break came last, which decides if the next text may be joined.
        last = { ...last, type }
        return ReadResult.ReadOk
      }
      const run = new CTextRun()
      run.pr = pr
      run.fill(elements)
      const isField = type === itemType.Field
      // A field's run is never continued, so text after it starts a new one.
      last = isField ? undefined : { type, run, look }
      const item = isField ? createField(run, kind, id) : run
      if (links) links.container.fill([item])
      else items.push(item)
      return ReadResult.ReadOk
    })
    return items
  }

  /**
   * Passes on undefined if the equation can't be read, and the caller then keeps the raw record.
   * Text inside an equation loses any link, since only the properties of its look are used.
   */
  private readEquations(stream: BinaryStreamReader, length: number): readonly ParagraphItem[] | undefined {
    return readMathPara(
      {
        stream,
        isDrawing: true,
        readRunProps: bodyLength => this.readRunProps(stream, bodyLength),
        readText: () => {
          const { text, look } = this.readItem(stream)
          const run = new CTextRun()
          run.pr = look.pr ?? noRunProps
          run.fill(textElements(text))
          return run
        },
      },
      length,
    )
  }

  private readItem(stream: BinaryStreamReader): StoredItem {
    // These defaults stand for whatever the record leaves out; a line break, for instance, has no
    // text of its own.
    const item: StoredItem = { text: '', kind: '', id: undefined, look: plainLook }
    const reader = new DrawingBinaryReader(stream)
    reader.readAttributes(index => {
      if (index === itemAttribute.Text) item.text = stream.readString()
      else if (index === itemAttribute.Kind) item.kind = stream.readString()
      else if (index === itemAttribute.Id) item.id = stream.readString()
      else return false
      return true
    })
    reader.readChildren(type => {
      if (type === itemProps) item.look = this.looks.read(stream, stream.readUInt32())
    })
    return item
  }
}

interface StoredItem {
  text: string
  kind: string
  id: string | undefined
  look: Readonly<CTextLook>
}

/**
 * One shared object for all items without a stored look, so the identity check in `readItems` can
 * join their runs too.
 */
const plainLook = new CTextLook().share()

/** Creates a field, which is text that the program updates, such as the number of a slide. */
function createField(run: CTextRun, kind: string, id: string | undefined): CSimpleField {
  const field = new CSimpleField()
  // The same order as in `writeItems`: kind first, then the id if there is one.
  field.args = id === undefined ? [kind] : [kind, id]
  return field.fill([run])
}
