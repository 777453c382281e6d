import type { PlainObject } from '../../base/records/records'
import { CShapeTextContent } from '../../drawing/shape-text/shape-text-content'
import { CBlockContainer } from '../../../word/blocks/block-container'
import { paragraphsOf } from '../../../word/blocks/container-selection'
import type { ContainerOwner } from '../../../word/blocks/container-owner'
import { CBlockContentControl } from '../../../word/controls/block-control'
import type { CNoteContent } from '../../../word/sections/notes/note-content'
import { Table } from '../../../word/tables/table'
import type { BlockElement } from '../../../word/text/block-element'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { isObject, asList } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readControlSettings, writeControlSettings } from './control'
import { WrittenMarks } from './marks'
import { readNoteContent, writeNoteContent } from './notes'
import { readItems, readParagraphIn, writeItem, writeParagraphIn } from './paragraph'
import type { ReadContext, WriteContext } from './text-context'
import { ReadMarks } from './read-marks'
import { readTableIn, writeTableIn } from './table'

// Writing

/**
 * Writes paragraphs, tables and content controls. `isWhole` says whether they are a whole document, so that its
 * sections are written too.
 */
export function writeContent(
  writer: CJsonWriter,
  elements: readonly BlockElement[],
  isWhole = false,
): readonly PlainObject[] {
  const texts = paragraphsOf({ content: elements }).map(({ content }) => content)
  return createWriteContext(writer, new WrittenMarks(texts), isWhole).writeBlocks(elements)
}

function createWriteContext(writer: CJsonWriter, marks: WrittenMarks, isWhole = false): WriteContext {
  const context: WriteContext = {
    marks,
    isWhole,
    writeBlocks: inner => writeBlocks(writer, inner, context),
    writeText: inner => writeContent(writer, inner),
  }
  return context
}

/**
 * Writes blocks. Neighbouring blocks in the same content control are written together inside it. `level` is the number
 * of controls around them that are already written.
 */
function writeBlocks(
  writer: CJsonWriter,
  elements: readonly BlockElement[],
  context: WriteContext,
  level = 0,
): readonly PlainObject[] {
  const blocks: PlainObject[] = []
  for (let start = 0; start < elements.length;) {
    const element = elements[start]!
    const control = element.controls[level]
    let end = start + 1
    if (control) {
      while (elements[end]?.controls[level] === control) end++
      const sdtPr = writeControlSettings(writer, control.settings)
      const content = writeBlocks(writer, elements.slice(start, end), context, level + 1)
      blocks.push({ sdtPr, content, type: 'blockLvlSdt' })
    } else if (isParagraph(element)) blocks.push(writeParagraphIn(writer, element, context))
    else if (element instanceof Table) blocks.push(writeTableIn(writer, element, context))
    start = end
  }
  return blocks
}

/** Writes a single paragraph or table. */
export function writeBlock(writer: CJsonWriter, element: BlockElement): PlainObject | undefined {
  return writeContent(writer, [element])[0]
}

/** Writes a single item of a paragraph, such as a run, a link, a field, a control or an equation. */
export function writeInline(writer: CJsonWriter, item: ParagraphItem): PlainObject | undefined {
  return writeItem(writer, item, createWriteContext(writer, new WrittenMarks([[item]])))
}

/** Writes the text of a container. */
export function writeDocContent(writer: CJsonWriter, container: CBlockContainer): PlainObject {
  const { presentation: bPresentation, content } = container
  return { bPresentation, content: writeContent(writer, content), type: 'docContent' }
}

export function writeNote(writer: CJsonWriter, note: CNoteContent): PlainObject {
  const context = { writeText: (elements: readonly BlockElement[]) => writeContent(writer, elements) }
  return writeNoteContent(note, note.owner?.kind !== 'endnote', context)
}

// Reading

/** Reads paragraphs and tables, which aren't part of a text yet. They are created for `container`. */
export function readContent(reader: CJsonReader, plain: unknown, container: CBlockContainer): readonly BlockElement[] {
  return reader.run(() => {
    const marks = new ReadMarks(reader)
    const elements = readBlocks(reader, plain, createReadContext(reader, container, marks))
    marks.finish()
    return elements
  })
}

function createReadContext(reader: CJsonReader, container: CBlockContainer, marks: ReadMarks): ReadContext {
  return {
    marks,
    container,
    readBlocks: (plain, inner) =>
      reader.fillText(() => fillWith(inner, readBlocks(reader, plain, createReadContext(reader, inner, marks)))),
    readText: (plain, inner) => readInto(reader, plain, inner),
  }
}

function readBlocks(reader: CJsonReader, plain: unknown, context: ReadContext): readonly BlockElement[] {
  return asList(plain).flatMap((item): readonly BlockElement[] => {
    if (!isObject(item)) return []
    if (item.type === 'paragraph') return [readParagraphIn(reader, item, context)]
    if (item.type === 'table') return [readTableIn(reader, item, context)]
    if (item.type !== 'blockLvlSdt') return []
    const elements = reader.fillText(() => readBlocks(reader, item.content, context)) ?? []
    const control = new CBlockContentControl(readControlSettings(reader, item.sdtPr))
    for (const element of elements) element.controls = [control, ...element.controls]
    return elements
  })
}

/** Replaces the content of a container. The last element must always be a paragraph, so one is added if necessary. */
function fillWith(container: CBlockContainer, elements: readonly BlockElement[]): void {
  container.takeOut(0, container.content.length)
  container.putIn(0, elements)
  if (!isParagraph(elements.at(-1))) container.putIn(elements.length, [container.createParagraph()])
}

/** Replaces the content of a container by text that is read from JSON. */
export function readInto(reader: CJsonReader, plain: unknown, container: CBlockContainer): void {
  reader.fillText(() => fillWith(container, readContent(reader, plain, container)))
}

const longest = 20_000

/** Reads the text of a text box in a text document. */
export function readDocContent(reader: CJsonReader, plain: unknown, owner?: ContainerOwner): CBlockContainer {
  return reader.run(() => {
    const presentation = isObject(plain) && plain.bPresentation === true
    const frame = { x: 0, y: 0, xLimit: 0, yLimit: longest }
    const container = new CBlockContainer(owner, { frame, presentation })
    readInto(reader, isObject(plain) ? plain.content : undefined, container)
    return container
  })
}

/** Reads the text of charts, diagrams and shapes that aren't text boxes. */
export function readDrawingContent(reader: CJsonReader, plain: unknown): CShapeTextContent {
  return reader.run(() => {
    const container = new CShapeTextContent()
    readInto(reader, isObject(plain) ? plain.content : undefined, container)
    return container
  })
}

export function readNote(reader: CJsonReader, plain: unknown): CNoteContent | undefined {
  if (!isObject(plain)) return undefined
  return reader.run(() =>
    readNoteContent(reader, plain, { readText: (content, note) => readInto(reader, content, note) }),
  )
}

/** Reads the table of a table frame, which is the only element of its text. */
export function readTable(reader: CJsonReader, plain: unknown, container: CBlockContainer): Table | undefined {
  const [table] = readContent(reader, [plain], container)
  return table instanceof Table ? table : undefined
}

/** Reads a single item of a paragraph. Returns undefined for a mark, which means nothing on its own. */
export function readInline(reader: CJsonReader, plain: unknown, container: CBlockContainer): ParagraphItem | undefined {
  return reader.run(() => {
    const marks = new ReadMarks(reader)
    const [item] = readItems(reader, [plain], createReadContext(reader, container, marks))
    marks.finish()
    return item?.canHoldCursor() ? item : undefined
  })
}
