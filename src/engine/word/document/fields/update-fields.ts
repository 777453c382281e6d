import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../../blocks/block-container'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { isSelectionUse, visitTargets } from '../../blocks/container-selection'
import { textsAround } from '../../blocks/text-entry'
import { layOutToElement } from '../../layout/layout-slices'
import { layOutAll, layOutChanges } from '../../layout/relayout'
import { updateContentsPages, updateFields as updateAll } from '../../text/fields/field-editing'
import type { TextField } from '../../text/fields/field-manager'
import { setInstruction } from '../../text/fields/field-parts'
import { complexFieldsAt, fieldsOfParagraph } from '../../text/fields/fields-at-cursor'
import { FieldKind } from '../../text/fields/instruction-rows'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { outermostParagraph } from '../../text/run/drawn-texts'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import { getContentPos } from '../../text/cursor/paragraph-selection'
import { placeAt } from '../../text/cursor/text-walk'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { loadDocumentState, saveDocumentState } from '../held-selection'
import { currentText } from '../position-types'
import { selectedTexts } from '../selected-texts'

/**
 * Returns the outermost field around the cursor, or all fields of which a part is selected. Whoever selects a word in a
 * table of contents means the whole table, and not only the page number beside the word.
 */
export function getSelectedFields(document: Document): readonly TextField[] {
  const fields = new Set<TextField>()
  for (const text of selectedTexts(document)) {
    const around = outermostField(text)
    if (around) fields.add(around)
    if (!isSelectionUse(text)) continue
    visitTargets(text, paragraph => {
      for (const field of fieldsOfParagraph(paragraph, { isSelectedOnly: true })) fields.add(field)
    })
  }
  return [...fields]
}

/** Returns the outermost field that contains the cursor or the start of the selection. */
function outermostField(text: CBlockContainer): TextField | undefined {
  const paragraph = getCurrentParagraph(text, { inSelection: 'first' })
  if (!paragraph) return undefined
  if (!isSelectionUse(text)) return fieldsOfParagraph(paragraph, { isSelectedOnly: true })[0]
  const start = placeAt(paragraph, selectionEnds(paragraph)[0])
  return start && complexFieldsAt(paragraph, start)[0]
}

/** Updates fields as one undo step. Returns false if there are none, or if another user has locked one of them. */
export function updateFields(document: Document, fields = getSelectedFields(document)): boolean {
  if (fields.length === 0) return false
  const elements = [...new Set(fields.flatMap(({ paragraph }) => paragraph ?? []))]
  const parts = { elements, kind: LockCheckKind.CheckElementContent }
  const around = outermostField(currentText(document))
  return runAction(
    document,
    DocumentAction.Fields,
    () => {
      // Text that is selected inside a field will be replaced, so only the cursor remains.
      if (around && fields.includes(around)) document.removeSelection()
      recomputeFields(document, fields)
    },
    parts,
  )
}

/** Kinds of fields whose results depend on pages that may not have been laid out yet. */
const pageKinds: ReadonlySet<FieldKind> = new Set([FieldKind.NumPages, FieldKind.PageRef])

/** Updates fields, with the page numbers in tables of contents. Must be called inside an action. */
export function recomputeFields(document: Document, fields: readonly TextField[]): void {
  for (const { instruction, paragraph } of fields) {
    const isPlaced = instruction.kind === FieldKind.Toc || instruction.kind === FieldKind.Page
    if (isPlaced && paragraph) layOutParagraph(document, paragraph)
  }
  if (fields.some(({ instruction }) => pageKinds.has(instruction.kind))) layOutAll(document)
  updateAll(fields)
  layOutContents(document, fields)
}

/**
 * Lays out the text down to a paragraph, unless that has been done. The entries of a table of contents are as wide as
 * its first paragraph.
 */
export function layOutParagraph(document: Document, paragraph: CParagraph): void {
  if (paragraph.parts.length === 0) layOutAgain(document, paragraph)
}

/** Lays out the changes of the current action down to a paragraph. */
export function layOutAgain(document: Document, paragraph: CParagraph): void {
  layOutChanges(document)
  const [, element = 0] = [...textsAround(outermostParagraph(paragraph))].at(-1) ?? []
  layOutToElement(document, element)
}

/**
 * Updates the page numbers of the tables of contents among the fields. This needs a layout, because new entries move
 * the text after them.
 */
export function layOutContents(document: Document, fields: readonly TextField[]): void {
  const contents = fields.filter(({ instruction }) => instruction.kind === FieldKind.Toc)
  if (contents.length === 0) return
  layOutAll(document)
  for (const field of contents) updateContentsPages(field)
}

/**
 * Makes a reference keep the formatting of its selected result when it is updated. Must be called inside the action
 * that has changed the formatting.
 */
export function addMergeFormatToRefField(document: Document): void {
  const paragraph = getCurrentParagraph(currentText(document))
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph, 'selectionStart'))
  const field = paragraph && place && complexFieldsAt(paragraph, place).at(-1)
  if (!field?.end || field.instruction.kind !== FieldKind.Ref || field.instruction.keepsFormatting) return
  const state = saveDocumentState(document)
  setInstruction(field, `${field.instructionText} \\* MERGEFORMAT `)
  loadDocumentState(document, state)
  state.release()
}
