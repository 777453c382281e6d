import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { getCurrentParagraph, getCurrentContainer } from '../../../../word/blocks/container-cursor'
import { applyingToAll, isSelectionUse } from '../../../../word/blocks/container-selection'
import { typeTextIn } from '../../../../word/blocks/container-typing'
import { removeSelected, removeSelectedText } from '../../../../word/blocks/enter-and-delete'
import { insertAtCursor } from '../../../../word/blocks/fragment-insertion'
import { CSelectedFragment } from '../../../../word/blocks/selected-fragment'
import { createTextRun } from '../../../../word/text/fields/field-result'
import { typingPlace } from '../../../../word/text/cursor/text-walk'
import { propsForTyping } from '../../../../word/text/paragraph/neighbour-props'
import type { DeleteDirection } from '../../../../word/text/typing/typing'
import type { CRunProps } from '../../../../word/text/props/run-props'
import { TextAutofit } from '../../../base/constants/drawing-codes'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getBodyProps } from '../../shape-text/body-props'
import { Shape } from '../../objects/shape/shape'
import { CShapeGroup, leavesOf } from '../../objects/shape/shape-group'
import { applyToPlaceholderListStyle } from '../../shape-text/placeholder-list-style'
import { fitToText } from '../../shape-text/text-autofit'
import { outermostOf, runSelectionCommand } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { refitGroup } from '../commands/grouping'
import { removeSelectedDrawings } from '../commands/remove-drawings'
import { getNearDrawings, getSelectedDrawings, isTextProtected } from '../selection/selection'
import { getCornerBounds } from '../selection/selection-bounds'
import { keepOnPage, keepTableOnPage } from './keep-on-page'
import { ensureTextTarget } from './text-editing'
import { getEditedText, getTextTargetDrawing, textOf } from './text-target'
import { withConnectors } from '../tracks/connector'

/** A text that a command applies to, or a sample of the formatting of one. */
interface TargetText {
  readonly drawing: GraphicObjectBase
  readonly text: CBlockContainer
  /** Whether the command applies to the whole text, regardless of the selection in it. */
  readonly isWhole: boolean
}

/**
 * Returns the drawing whose text is edited, or otherwise all selected drawings, including the members of selected
 * groups.
 */
function getTargetDrawings(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  const target = getTextTargetDrawing(controller)
  if (target) return [target]
  return getSelectedDrawings(controller).flatMap(leavesOf)
}

/**
 * Returns a text that is formatted like the selected chart, or like the selected part of it. Undefined while a text is
 * edited, and if something else is selected.
 */
export function getChartText(controller: GraphicObjectsController): CBlockContainer | undefined {
  const [drawing, ...others] = getSelectedDrawings(controller)
  const matches = others.length === 0 && getTextTargetDrawing(controller) === undefined
  return matches ? drawing?.innerSelection?.createSample() : undefined
}

/** Returns the texts whose formatting is shown. For a chart, this is a sample that is formatted like its text. */
export function getTargetTexts(controller: GraphicObjectsController): readonly TargetText[] {
  const isWhole = getTextTargetDrawing(controller) === undefined
  return getTargetDrawings(controller).flatMap(drawing => {
    const text = textOf(drawing) ?? drawing.innerSelection?.createSample()
    return text ? [{ drawing, text, isWhole }] : []
  })
}

/** Shrinks texts in a resized group if they are set to shrink. The shapes keep their sizes. */
export function fitTextsInGroup(group: CShapeGroup): void {
  outermostOf(group).recalculate()
  for (const member of group.allDrawings) {
    if (member instanceof Shape && getBodyProps(member).textFit?.type === TextAutofit.normAutofit) fitToText(member)
  }
}

/**
 * Adapts a text to its shape or the shape to its text, depending on the shape's settings. If `getPageSize` limits the
 * page, shapes and tables that have grown beyond its edge are moved back. Must be called after a change of the text or the
 * shape, inside the undo step.
 */
export function fitShape(controller: GraphicObjectsController, drawing: GraphicObjectBase): void {
  if (drawing instanceof CShapeGroup) fitTextsInGroup(drawing)
  const page = controller.owner.getPageSize?.(drawing)
  if (page && drawing.kind === 'tableFrame' && !drawing.group) keepTableOnPage(page, drawing)
  if (!(drawing instanceof Shape)) return
  const fit = (): void => {
    drawing.recalculate()
    const before = getCornerBounds(drawing)
    if (!fitToText(drawing)) return
    if (drawing.group) refitGroup(drawing.group)
    else keepOnPage(page, drawing, before)
  }
  const mayGrow = getBodyProps(drawing).textFit?.type === TextAutofit.spAutoFit
  if (mayGrow) withConnectors(getNearDrawings(controller), [drawing], fit)
  else fit()
}

interface TextCommandOptions {
  readonly description?: number
  /** Whether the shapes keep their sizes. */
  readonly keepsSize?: boolean
  /** Whether no lock is requested. Used for typing when several users can type at once. */
  readonly skipsLock?: boolean
  /**
   * Changes the text of a drawing in a special way, even if it has no text yet. If it returns false, the normal change
   * is applied.
   */
  readonly special?: (drawing: GraphicObjectBase) => boolean
}

/**
 * Changes the texts that are edited or selected, as one undo step. Returns false and changes nothing if they are
 * protected. Also returns false if their lock isn't granted immediately.
 */
export function runTextCommand(
  controller: GraphicObjectsController,
  change: (text: CBlockContainer) => void,
  { keepsSize = false, description = DrawingAction.FormatText, skipsLock = false, special }: TextCommandOptions = {},
): boolean {
  if (isTextProtected(controller)) return false
  const changeTexts = (): void => {
    const isWhole = getTextTargetDrawing(controller) === undefined
    for (const drawing of getTargetDrawings(controller)) {
      const text = textOf(drawing)
      const changeText = (): void => {
        if (special?.(drawing) !== true && text) change(text)
      }
      if (text && isWhole) applyingToAll(text, changeText)
      else changeText()
      if (!keepsSize) fitShape(controller, drawing)
    }
  }
  return runSelectionCommand(controller, changeTexts, { description, skipsLock }) === true
}

/**
 * Changes the formatting of texts, also in charts. In layouts and masters, it changes the placeholders' list styles, so
 * that it also applies to the slides based on them.
 */
export function formatTexts(
  controller: GraphicObjectsController,
  change: (text: CBlockContainer) => void,
  options: TextCommandOptions = {},
): boolean {
  return runTextCommand(controller, change, {
    special: drawing => drawing.innerSelection?.formatText(change) ?? applyToPlaceholderListStyle(drawing, change),
    ...options,
  })
}

/**
 * Replaces the selection with typed text. If only one drawing is selected and it has no text, a text is added to it.
 */
export function typeText(controller: GraphicObjectsController, text: string, description: number): boolean {
  if (isTextProtected(controller)) return false
  const typeIntoTarget = (): void => {
    ensureTextTarget(controller)
    const target = getTextTargetDrawing(controller)
    const edited = target && textOf(target)
    if (!edited) return
    typeTextIn(edited, text)
    fitShape(controller, target)
  }
  const { typesTogether: skipsLock = false } = controller.owner
  return runSelectionCommand(controller, typeIntoTarget, { description, skipsLock }) === true
}

/**
 * Types characters given by their code points. Returns whether a text has the cursor afterwards. If nothing can be
 * typed, returns false in read-only mode and true for a protected selection.
 */
export function enterTextCodes(controller: GraphicObjectsController, codes: number | readonly number[]): boolean {
  if (!controller.owner.canEdit) return false
  if (isTextProtected(controller)) return true
  typeText(controller, String.fromCodePoint(...[codes].flat()), DrawingAction.TypeText)
  scrollToTextCursor(controller)
  return getTextTargetDrawing(controller) !== undefined
}

/** Scrolls to the cursor of the edited text, because a soft keyboard can cover half of the view. */
export function scrollToTextCursor(controller: GraphicObjectsController): void {
  const text = getEditedText(controller)
  if (text) controller.owner.scrollToCursor?.(text)
}

interface InsertedTextProps {
  readonly runProps?: Readonly<CRunProps>
  /** Whether the inserted text is selected afterwards. */
  readonly selects?: boolean
}

/**
 * Replaces the selection in the edited text. The new text gets the formatting of the text at the cursor, except for
 * what `runProps` sets. Does nothing if no text is edited.
 */
export function insertTextWithProps(
  controller: GraphicObjectsController,
  inserted: string,
  { runProps, selects = false }: InsertedTextProps = {},
): void {
  const insert = (text: CBlockContainer): void => {
    removeSelectedText(text)
    const paragraph = getCurrentParagraph(text)
    const place = paragraph && typingPlace(paragraph)
    const pr = place && propsForTyping(place).copy()
    if (pr && runProps) pr.merge(runProps)
    const added = getCurrentContainer(text).createParagraph()
    added.fill([createTextRun(inserted, pr?.share())])
    const fragment = new CSelectedFragment()
    fragment.add(added, false)
    fragment.linkElements()
    insertAtCursor(fragment, text, selects)
  }
  if (getTextTargetDrawing(controller)) runTextCommand(controller, insert, { description: DrawingAction.InsertText })
}

/**
 * Removes the selection, or text beside the cursor. Returns false if nothing is selected, if the selection is
 * protected, or if its lock isn't granted immediately.
 */
export function removeSelection(
  controller: GraphicObjectsController,
  direction: DeleteDirection = 'backwards',
  { keepsSize = false } = {},
): boolean {
  if (!getTextTargetDrawing(controller)) return removeSelectedDrawings(controller)
  const remove = (text: CBlockContainer): void => void removeSelected(text, direction)
  return runTextCommand(controller, remove, { description: DrawingAction.Remove, keepsSize })
}

/** Type of the selection. */
type CSelectionKindInfo =
  | { readonly kind: 'Selection' | 'cursor' | 'none' | 'Image' | 'drawing' }
  | { readonly kind: 'embeddedObject'; readonly applicationId: string | undefined }

export function getSelectionKind(controller: GraphicObjectsController): CSelectionKindInfo {
  const text = getEditedText(controller)
  if (text) return { kind: isSelectionUse(text) ? 'Selection' : 'cursor' }
  const [first] = getSelectedDrawings(controller)
  if (!first) return { kind: 'none' }
  if (first.kind === 'embeddedObject') return { kind: 'embeddedObject', applicationId: first.props.applicationId }
  return { kind: first.kind === 'picture' ? 'Image' : 'drawing' }
}
