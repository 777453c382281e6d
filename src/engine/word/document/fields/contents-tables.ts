import { getCurrentParagraph, moveCursorToElement } from '../../blocks/container-cursor'
import { addElements } from '../../blocks/container-content'
import { removeSelectedText } from '../../blocks/enter-and-delete'
import { DocPosType } from '../../text/block-element'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import {
  buildTocInstruction,
  CTocFieldSettings,
  parseTocInstruction,
  setTocFromInterface,
} from '../../text/fields/toc-instruction'
import { setInstruction } from '../../text/fields/field-parts'
import { complexFieldsAt } from '../../text/fields/fields-at-cursor'
import { FieldKind } from '../../text/fields/instruction-rows'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { getContentPos, isCursorAtEnd, isCursorAtStart } from '../../text/paragraph/paragraph-selection'
import { setParagraphStyle } from '../../text/paragraph/paragraph-style'
import { splitParagraph } from '../../text/paragraph/split-join'
import { placeAt } from '../../text/paragraph/text-walk'
import { addTextAtCursor } from '../../text/paragraph/typing'
import { buildDefaultStyleByKind } from '../../text/styles/contents-styles'
import { addDefaultStyle } from '../../text/styles/default-styles'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText, setPositionType } from '../position-types'
import { CTableOfContentsPr } from './contents-settings'
import { insertFieldAtCursor } from './insert-field'
import { recomputeFields } from './update-fields'

/** The table of contents around the cursor, or else the first one of the document. */
export function findTableOfContents(document: Document): CFieldCharGroup | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const around = paragraph && place ? complexFieldsAt(paragraph, place) : []
  for (const field of [...around, ...document.fields.fields]) {
    const { kind } = field.instruction
    if (field instanceof CFieldCharGroup && kind === FieldKind.Toc && !isOfFigures(document, field)) return field
  }
  return undefined
}

function isOfFigures(document: Document, { instruction }: CFieldCharGroup): boolean {
  const { captionLabel, captionTextLabel } = parseTocInstruction(instruction, document.listSeparator ?? ',')
  return captionLabel !== undefined || captionTextLabel !== undefined
}

export function getTableOfContentsPr(document: Document): CTableOfContentsPr | undefined {
  const field = findTableOfContents(document)
  if (!field) return undefined
  const settings = parseTocInstruction(field.instruction, document.listSeparator ?? ',')
  return Object.assign(new CTableOfContentsPr(), {
    styles: settings.styles,
    outlineStart: settings.outlineStart,
    outlineEnd: settings.outlineEnd,
    hyperlink: settings.hasHyperlinks,
    showPageNumbers: !settings.omitsPageNumbers,
    rightAlignTab: settings.separator === '',
  })
}

const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9]

interface ContentsOptions {
  /** Stands in a paragraph of its own above the table. */
  readonly title?: string | undefined
  readonly settings?: CTableOfContentsPr | undefined
  /** Takes the new settings in the place of its own. */
  readonly existing?: CFieldCharGroup | undefined
}

/** Puts a table of contents between the paragraphs at the cursor. False when that was refused. */
export function addTableOfContents(document: Document, { title, settings, existing }: ContentsOptions = {}): boolean {
  const instruction = settings ? instructionOf(document, settings) : 'TOC \\o "1-3" \\h \\z \\u'
  return runAction(document, DocumentAction.Fields, () => {
    applyPreset(
      document,
      settings,
      levels.map(level => `toc ${level}`),
    )
    if (existing) {
      setInstruction(existing, instruction)
      recomputeFields(document, [existing])
    } else {
      insertTable(document, instruction, title)
    }
  })
}

/** The same for the captions of figures. */
export function addTableOfFigures(document: Document, settings?: CTableOfContentsPr): boolean {
  const instruction = settings ? instructionOf(document, settings) : 'TOC \\h \\z \\u'
  return runAction(document, DocumentAction.Fields, () => {
    applyPreset(document, settings, ['table of figures'])
    insertTable(document, instruction)
  })
}

function instructionOf(document: Document, chosen: CTableOfContentsPr): string {
  const settings = new CTocFieldSettings()
  setTocFromInterface(settings, chosen)
  return buildTocInstruction(settings, document.listSeparator ?? ',')
}

function applyPreset({ styles }: Document, settings: CTableOfContentsPr | undefined, names: readonly string[]): void {
  if (settings?.stylesType === undefined) return
  for (const name of names) buildDefaultStyleByKind(addDefaultStyle(styles, name), settings.stylesType)
}

function insertTable(document: Document, instruction: string, title?: string): void {
  const { cursor, drawings, styles } = document
  if (cursor.type === DocPosType.DrawingObjects && drawings?.isEditingText() !== true) {
    document.removeSelection()
    setPositionType(document, DocPosType.Content)
  }
  const room = makeRoom(document, title === undefined ? 1 : 2)
  const container = containerOf(room?.parent)
  if (!room || !container) return
  if (title !== undefined && room.previous) {
    const [heading] = container.content.slice(room.index - 1)
    if (heading) moveCursorToElement(container, heading, 'start')
    const paragraph = getCurrentParagraph(container)
    if (paragraph) {
      setParagraphStyle(paragraph, styles.props.ContentsHeading)
      addTextAtCursor(paragraph, title)
    }
  }
  moveCursorToElement(container, room, 'start')
  const field = insertFieldAtCursor(document, instruction)
  if (!field) return
  recomputeFields(document, [field])
  const next = container.content[(field.end?.run?.paragraph?.index ?? room.index) + 1]
  if (next) moveCursorToElement(container, next, 'start')
}

/** New paragraphs between the text before and behind the cursor. Answers the last one. */
function makeRoom(document: Document, count: number): CParagraph | undefined {
  const text = currentText(document)
  removeSelectedText(text)
  const paragraph = getCurrentParagraph(text)
  const container = containerOf(paragraph?.parent)
  if (!paragraph || !container) return undefined
  const added = Array.from({ length: count }, () => container.createParagraph())
  const isAtStart = isCursorAtStart(paragraph)
  const isAtEnd = isCursorAtEnd(paragraph)
  const room = added.at(-1)
  if (!isAtStart && !(isAtEnd && paragraph.next)) {
    const rest = container.createParagraph()
    if (!isAtEnd) splitParagraph(paragraph, rest)
    added.push(rest)
  }
  addElements(container, isAtStart ? paragraph.index : paragraph.index + 1, added)
  return room
}
