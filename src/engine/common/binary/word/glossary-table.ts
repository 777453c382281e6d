import { paragraphsOf } from '../../../word/blocks/container-selection'
import {
  CDocPartProps,
  glossaryOf,
  isUsualPart,
  placeholderProps,
  textOfItems,
  type CDocPart,
} from '../../../word/controls/doc-part-store'
import { kindOfControl, type ControlWithSettings } from '../../../word/controls/control-settings'
import { controlsInParagraph } from '../../../word/controls/form-list'
import type { Document } from '../../../word/document/document'
import { textsWithDrawings } from '../../../word/document/document-texts'
import type { BlockElement } from '../../../word/text/block-element'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { runWithoutTrackedRevisions } from '../../../word/text/props/track-changes-state'
import type { CStyleCollection } from '../../../word/text/styles/style-collection'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { MemoryStream } from '../../base/memory-stream'
import { withoutWaiting } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { recordList } from '../../base/records/forms'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { DocyCopyWriter } from './docy-copy-writer'
import { keptTablesOf } from './kept-tables'
import { readForPaste } from './paste-reader'

/**
 * Table with the building blocks of a document, in groups. The blocks of a group share a payload, which also has their
 * styles.
 */
export const glossaryTable = 11
const TableRecord = { Group: 0 } as const
/** Records of a group. The payload in `Text` has one paragraph for each block. */
const GroupRecord = { Text: 0, Part: 1 } as const

const storedPart = recordList(CDocPartProps, {
  name: 0,
  style: 1,
  guid: 2,
  description: 3,
  category: 4,
  gallery: 5,
  type: 6,
  behavior: 7,
})

/** Building blocks that are already in the kept table, which is saved unchanged. */
const partsOfFile = new WeakSet<CDocPart>()

/** Makes the building blocks of a file available. They are only read when a control asks for one. */
export function expectGlossary(document: Document): void {
  const body = keptTablesOf(document).get(glossaryTable)
  if (body) glossaryOf(document).expect(() => readParts(body, document))
}

function readParts(body: Uint8Array, document: Document): readonly CDocPart[] {
  const parts: CDocPart[] = []
  const stream = new BinaryStreamReader(body)
  const reader = new BinaryCommonReader(stream)
  reader.readRecords(body.length, (type, length) => {
    if (type !== TableRecord.Group) return ReadResult.ReadUnknown
    const found: Readonly<CDocPartProps>[] = []
    let paragraphs: readonly CParagraph[] = []
    const result = reader.readRecords(length, (field, bodyLength) => {
      if (field === GroupRecord.Text) paragraphs = readParagraphs(stream.readBytes(bodyLength), document)
      else if (field === GroupRecord.Part) found.push(storedPart.read(stream, bodyLength).share())
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
    found.forEach((props, i) => {
      const items = paragraphs[i]?.content.slice(0, -1) ?? []
      if (items.length > 0) parts.push({ props, items })
    })
    return result
  })
  for (const part of parts) partsOfFile.add(part)
  return parts
}

/** Reads paragraphs that are not in any document yet. They get the character styles of `document`. */
function readParagraphs(payload: Uint8Array, document: Document): readonly CParagraph[] {
  const text = withoutWaiting(() => readForPaste(payload))
  const paragraphs = text?.content.filter(isParagraph) ?? []
  if (text) for (const paragraph of paragraphs) replaceStyles(paragraph, text.document.styles, document.styles)
  return paragraphs
}

/**
 * Replaces the character styles of a paragraph with those that have the same names in `to`. Styles that are missing
 * there become formatting of the text itself.
 */
function replaceStyles(paragraph: CParagraph, from: CStyleCollection, to: CStyleCollection): void {
  for (const run of runsOf(paragraph)) {
    const style = from.get(run.pr.RStyle)
    if (!style) continue
    const known = to.findIdByName(style.props.Name ?? '')
    const pr = known === undefined ? style.props.TextPr.copy().merge(run.pr) : run.pr.copy()
    pr.RStyle = known
    run.pr = pr.share()
  }
}

/** Returns the tables that a document keeps, with the placeholder texts of its controls. */
export function tablesWithGlossary(document: Document): ReadonlyMap<number, Uint8Array> {
  const keptTables = keptTablesOf(document)
  const paragraphs = textsWithDrawings(document).flatMap(paragraphsOf)
  const parts = partsOfControls(paragraphs, document).filter(part => !partsOfFile.has(part))
  return parts.length === 0 ? keptTables : new Map([...keptTables, [glossaryTable, writeParts(parts, document)]])
}

/** Returns a table with the placeholder texts of copied controls. Undefined if they have only the usual ones. */
export function partsToCopy(elements: readonly BlockElement[], document: Document): Uint8Array | undefined {
  const parts = partsOfControls(paragraphsOf({ content: elements }), document)
  return parts.length === 0 ? undefined : writeParts(parts, document, new Uint8Array())
}

/** Returns the table with `parts` added after the blocks in `before`, which are usually those of the file. */
function writeParts(
  parts: readonly CDocPart[],
  document: Document,
  before = keptTablesOf(document).get(glossaryTable) ?? new Uint8Array(),
): Uint8Array {
  const stream = new MemoryStream()
  stream.writeBytes(before)
  const writer = new BinaryCommonWriter(stream)
  writer.writeItem(TableRecord.Group, () => {
    writer.writeItem(GroupRecord.Text, () => stream.writeUtf8(writeParagraphs(parts, document)))
    for (const { props } of parts) writer.writeItem(GroupRecord.Part, () => storedPart.write(stream, props))
  })
  return stream.getData()
}

function writeParagraphs(parts: readonly CDocPart[], document: Document): string {
  const createParagraph = ({ items }: CDocPart): CParagraph => {
    const paragraph = document.createParagraph()
    paragraph.fill(items.flatMap(item => item.copy({}) ?? []))
    return paragraph
  }
  // Creating the paragraphs is not a change of the document.
  const paragraphs = objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => runWithoutTrackedRevisions(() => parts.map(createParagraph))),
  )
  const writer = new DocyCopyWriter(document)
  writer.writeElements(paragraphs, true)
  return writer.getPayload()
}

/**
 * Returns the placeholder texts of the controls in some paragraphs, except the usual ones. An empty form can show less
 * than its whole placeholder text, so it needs the text, too. A text that the glossary doesn't have is taken from an
 * empty control that shows it.
 */
export function partsOfControls(paragraphs: readonly CParagraph[], document: Document): readonly CDocPart[] {
  const parts = new Map<string, CDocPart>()
  const addPartOf = ({ settings }: ControlWithSettings, items: readonly ParagraphItem[]): void => {
    const { placeholder: name, isPlaceholderShown } = settings
    if (name === undefined || isUsualPart(name) || parts.has(name) || kindOfControl(settings) === 'picture') return
    const isText = isPlaceholderShown && textOfItems(items).trim() !== ''
    const part =
      glossaryOf(document).findDocPart(name) ?? (isText ? { props: placeholderProps(name), items } : undefined)
    if (part) parts.set(name, part)
  }
  for (const paragraph of paragraphs) {
    for (const control of paragraph.controls) addPartOf(control, paragraph.content.slice(0, -1))
    for (const control of controlsInParagraph(paragraph)) addPartOf(control, control.content)
  }
  return [...parts.values()]
}
