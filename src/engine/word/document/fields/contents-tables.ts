import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../../blocks/block-container'
import { getCurrentParagraph, moveCursorToElement } from '../../blocks/container-cursor'
import { addElements, removeElements } from '../../blocks/container-content'
import { applyingToAll } from '../../blocks/container-selection'
import { enterControls } from '../../blocks/element-controls'
import { splitAtCursor } from '../../blocks/enter-and-delete'
import { CBlockContentControl } from '../../controls/block-control'
import { leaveElements } from '../../controls/block-elements'
import { CControlDocPart } from '../../controls/control-kinds'
import { CContentControlSettings } from '../../controls/control-settings'
import { DocPosType } from '../../text/block-element'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import { getContentsLeader, getTextWidth } from '../../text/fields/contents-entries'
import {
  buildTocInstruction,
  CTocFieldSettings,
  parseTocInstruction,
  setTocFromInterface,
} from '../../text/fields/toc-instruction'
import { setInstruction } from '../../text/fields/field-parts'
import { placeOf } from '../../text/fields/field-removal'
import { replaceResult } from '../../text/fields/field-editing'
import type { TextField } from '../../text/fields/field-manager'
import { complexFieldsAt } from '../../text/fields/fields-at-cursor'
import { FieldKind } from '../../text/fields/instruction-rows'
import type { CDocElementBase } from '../../text/paragraph/doc-element-base'
import { CParagraph } from '../../text/paragraph/paragraph'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { clearRunProps } from '../../text/paragraph/paragraph-run-props'
import { getStartPos, isCursorAtEnd, isCursorAtStart } from '../../text/cursor/paragraph-selection'
import { setTabs } from '../../text/paragraph/paragraph-setters'
import { setParagraphStyle } from '../../text/paragraph/paragraph-style'
import { splitParagraph } from '../../text/paragraph/split-join'
import { cursorPlace, elementBefore, placeAt, type TextPlace } from '../../text/cursor/text-walk'
import { typeTextAtCursor } from '../../text/typing/typing'
import { CTabStop, TabKind } from '../../text/props/tab-stops'
import { buildDefaultStyleByKind, findContentsLook, type c_oZylTOCStylesType } from '../../text/styles/contents-styles'
import { addDefaultStyle } from '../../text/styles/default-styles'
import { runAction } from '../actions'
import { acceptsInsertion } from '../control-rights'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { moveCursorToPlace } from '../field-edits'
import { currentText, setPositionType } from '../position-types'
import { makePlaceInTexts } from '../selected-texts'
import { CTableOfContentsPr } from './contents-settings'
import { insertFieldAtCursor, moveCursorBehind } from './insert-field'
import { layOutContents, layOutParagraph, recomputeFields } from './update-fields'

/** Returns the table of contents around the cursor, or else the first one in the document. */
export function findTableOfContents(document: Document): CFieldCharGroup | undefined {
  return contentsAtCursor(document) ?? findContents(document, document.fields.fields)
}

function contentsAtCursor(document: Document): CFieldCharGroup | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  const place = paragraph && cursorPlace(paragraph)
  return paragraph && place && findContents(document, complexFieldsAt(paragraph, place))
}

function findContents(document: Document, fields: readonly TextField[]): CFieldCharGroup | undefined {
  for (const field of fields) {
    const { kind } = field.instruction
    if (field instanceof CFieldCharGroup && kind === FieldKind.Toc && !isOfFigures(document, field)) return field
  }
  return undefined
}

export function isOfFigures(document: Document, { instruction }: TextField): boolean {
  const { captionLabel, captionTextLabel } = parseTocInstruction(instruction, document.listSeparator ?? ',')
  return captionLabel !== undefined || captionTextLabel !== undefined
}

export function getTableOfContentsPr(document: Document): CTableOfContentsPr | undefined {
  const field = findTableOfContents(document)
  return field && settingsOf(document, field)
}

/** Settings and appearance of the table of contents around the cursor. */
export interface ContentsFormat {
  readonly settings: CTableOfContentsPr
  /** Appearance of the entries. Undefined if none of the presets matches. */
  readonly look: c_oZylTOCStylesType | undefined
}

export function getContentsFormat(document: Document): ContentsFormat | undefined {
  const field = contentsAtCursor(document)
  const style = document.styles.get(document.styles.findIdByName('toc 1'))
  return field && { settings: settingsOf(document, field), look: style && findContentsLook(style) }
}

function settingsOf(document: Document, field: CFieldCharGroup): CTableOfContentsPr {
  const settings = parseTocInstruction(field.instruction, document.listSeparator ?? ',')
  return Object.assign(new CTableOfContentsPr(), {
    styles: settings.styles,
    outlineStart: settings.outlineStart,
    outlineEnd: settings.outlineEnd,
    hyperlink: settings.hasHyperlinks,
    showPageNumbers: !settings.omitsPageNumbers,
    rightAlignTab: settings.separator === '',
    tabLeader: getContentsLeader(field.paragraph),
  })
}

const entryStyles = [1, 2, 3, 4, 5, 6, 7, 8, 9].map(level => `toc ${level}`)

interface ContentsOptions {
  /** Title, which gets its own paragraph above the table. */
  readonly title?: string | undefined
  readonly settings?: CTableOfContentsPr | undefined
  /** An existing table, whose settings are replaced instead of adding a new table. */
  readonly existing?: CFieldCharGroup | undefined
}

/**
 * Adds a table of contents at the cursor, in its own paragraphs, or changes the table given as `existing`. Returns
 * false if that is not allowed.
 */
export function addTableOfContents(document: Document, { title, settings, existing }: ContentsOptions = {}): boolean {
  const instruction = settings ? instructionOf(document, settings) : 'TOC \\o "1-3" \\h \\z \\u'
  return runAction(document, DocumentAction.Fields, () => {
    applyPreset(document, settings, entryStyles)
    if (existing) {
      replaceSettings(existing, instruction, settings)
      recomputeFields(document, [existing])
      moveBehindTable(document, existing)
    } else {
      const room = insertTable(document, instruction, settings, title)
      if (room) putInControl(room)
    }
  })
}

/** Changes the table of contents around the cursor. The cursor remains in it. */
export function changeTableOfContents(document: Document, settings: CTableOfContentsPr): boolean {
  const field = contentsAtCursor(document)
  if (!field) return false
  return runAction(document, DocumentAction.Fields, () => {
    applyPreset(document, settings, entryStyles)
    // Settings that the interface doesn't show remain unchanged, such as levels without page numbers.
    const currentInstruction = parseTocInstruction(field.instruction, document.listSeparator ?? ',')
    replaceSettings(field, instructionOf(document, settings, currentInstruction), settings)
    recomputeFields(document, [field])
    enterContents(document, field)
  })
}

/** Updates the table of contents around the cursor. With `isOfPagesOnly`, only the page numbers change. */
export function updateTableOfContents(document: Document, isOfPagesOnly: boolean): boolean {
  const field = contentsAtCursor(document)
  if (!field) return false
  return runAction(document, DocumentAction.Fields, () => {
    if (isOfPagesOnly) layOutContents(document, [field])
    else recomputeFields(document, [field])
    enterContents(document, field)
  })
}

/**
 * Replaces the table of contents around the cursor with an empty paragraph. The title is also removed if it is in the
 * same content control. All other text above or below the table stays, also in its first and last line.
 */
export function removeTableOfContents(document: Document): boolean {
  const field = contentsAtCursor(document)
  const [begin, end] = [field && placeOf(field.begin), field?.end && placeOf(field.end)]
  const [first, last] = [begin?.run.paragraph, end?.run.paragraph]
  const container = containerOf(first?.parent)
  if (!begin || !end || !first || !last || !container || container !== containerOf(last.parent)) return false
  const control = contentsControlOf(first)
  const { ContentsHeading } = document.styles.props
  const titles = container.content.filter(
    element =>
      element instanceof CParagraph &&
      element.index < first.index &&
      element.pr.PStyle === ContentsHeading &&
      contentsControlOf(element) === control,
  )
  const elements = [...titles, ...container.content.slice(first.index, last.index + 1)]
  const parts = { elements, kind: LockCheckKind.CheckRemove }
  return runAction(
    document,
    DocumentAction.Fields,
    () => {
      const next = splitAt(container, last, { run: end.run, position: end.position + 1 })
      const table = elementBefore(begin) ? splitAt(container, first, begin) : first
      removeElements(container, table.index, next.index - table.index)
      for (const title of titles.toReversed()) removeElements(container, title.index)
      setParagraphStyle(next, undefined)
      if (next.isEmpty()) applyingToAll(next, clearRunProps)
      if (control) leaveElements(control)
      moveCursorToElement(container, next, 'start')
    },
    parts,
  )
}

/** Splits a paragraph at a place. Returns the new paragraph, which holds the text behind it. */
function splitAt(container: CBlockContainer, paragraph: CParagraph, place: TextPlace): CParagraph {
  moveCursorTo(paragraph, place)
  return splitAtCursor(container, paragraph, { isExact: true })
}

function enterContents(document: Document, { separator }: CFieldCharGroup): void {
  const { run } = separator ?? {}
  const position = run && separator ? run.elements.indexOf(separator) : -1
  if (run && position >= 0) moveCursorToPlace(document, { run, position: position + 1 })
}

/** Adds a table of figures at the cursor, in its own paragraphs. Returns false if that is not allowed. */
export function addTableOfFigures(document: Document, settings?: CTableOfContentsPr): boolean {
  const instruction = settings ? instructionOf(document, settings) : 'TOC \\h \\z \\u'
  return runAction(document, DocumentAction.Fields, () => {
    applyPreset(document, settings, ['table of figures'])
    insertTable(document, instruction, settings)
  })
}

function instructionOf(document: Document, chosen: CTableOfContentsPr, settings = new CTocFieldSettings()): string {
  setTocFromInterface(settings, chosen)
  return buildTocInstruction(settings, document.listSeparator ?? ',')
}

function applyPreset({ styles }: Document, settings: CTableOfContentsPr | undefined, names: readonly string[]): void {
  if (settings?.stylesType === undefined) return
  for (const name of names) buildDefaultStyleByKind(addDefaultStyle(styles, name), settings.stylesType)
}

/** Gives a table new settings, and removes its entries. Otherwise they would stay if the new settings find none. */
function replaceSettings(field: CFieldCharGroup, instruction: string, settings: CTableOfContentsPr | undefined): void {
  setInstruction(field, instruction)
  setLeader(field.paragraph, settings)
  replaceResult(field, '')
}

/** Sets the tab leader of the first paragraph, from which all entries take it. */
function setLeader(first: CParagraph | undefined, { tabLeader }: Partial<CTableOfContentsPr> = {}): void {
  if (!first || tabLeader === undefined) return
  const Pos = getTextWidth(first)
  setTabs(first, [new CTabStop({ Pos, Value: TabKind.Right, Leader: tabLeader })])
}

/** First and last paragraph of a new table, including its title. */
interface ContentsRoom {
  readonly first: CParagraph
  readonly last: CParagraph
}

/** Adds the content control by which other programs recognise a table of contents. */
function putInControl({ first, last }: ContentsRoom): void {
  const docPart = new CControlDocPart({ gallery: contentsGallery, unique: true })
  const control = new CBlockContentControl(new CContentControlSettings({ docPart }).share())
  const { content = [] } = containerOf(first.parent) ?? {}
  for (const element of content.slice(first.index, last.index + 1))
    enterControls(element, [...element.controls, control])
}

export const contentsGallery = 'Table of Contents'

const contentsControlOf = ({ controls }: CDocElementBase) =>
  controls.findLast(({ settings }) => settings.docPart?.gallery === contentsGallery)

function insertTable(
  document: Document,
  instruction: string,
  settings?: CTableOfContentsPr,
  title?: string,
): ContentsRoom | undefined {
  const { cursor, drawings, styles } = document
  if (cursor.type === DocPosType.DrawingObjects && drawings?.isEditingText() !== true) {
    document.removeSelection()
    setPositionType(document, DocPosType.Content)
  }
  const rooms = makeRoom(document, title === undefined ? 1 : 2)
  const [heading] = rooms
  const room = rooms.at(-1)
  const container = containerOf(room?.parent)
  if (!heading || !room || !container) return undefined
  if (title !== undefined) {
    setParagraphStyle(heading, styles.props.ContentsHeading)
    typeTextAtCursor(heading, title)
  }
  layOutParagraph(document, room)
  setLeader(room, settings)
  moveCursorToElement(container, room, 'start')
  const field = insertFieldAtCursor(document, instruction)
  if (!field) return undefined
  // The new field already has its entries.
  layOutContents(document, [field])
  moveBehindTable(document, field)
  return { first: heading, last: field.end?.run?.paragraph ?? room }
}

function moveBehindTable(document: Document, field: CFieldCharGroup): void {
  const { paragraph } = field.end?.run ?? {}
  const next = paragraph?.next
  const first = next instanceof CParagraph ? placeAt(next, getStartPos(next)) : undefined
  if (first) moveCursorToPlace(document, first)
  else moveCursorBehind(document, field)
}

/**
 * Replaces the selected text with empty paragraphs, or adds them at the cursor. Splits the paragraph there if
 * necessary.
 */
function makeRoom(document: Document, count: number): readonly CParagraph[] {
  if (!acceptsInsertion(document)) return []
  const paragraph = getCurrentParagraph(makePlaceInTexts(document))
  const container = containerOf(paragraph?.parent)
  if (!paragraph || !container) return []
  const rooms = Array.from({ length: count }, () => container.createParagraph())
  const added = rooms.slice()
  const isAtStart = isCursorAtStart(paragraph)
  const isAtEnd = isCursorAtEnd(paragraph)
  if (!isAtStart && !(isAtEnd && paragraph.next)) {
    const rest = container.createParagraph()
    if (!isAtEnd) splitParagraph(paragraph, rest)
    added.push(rest)
  }
  addElements(container, isAtStart ? paragraph.index : paragraph.index + 1, added)
  return rooms
}
