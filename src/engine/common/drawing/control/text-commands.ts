import type { CBlockContainer } from '../../../word/blocks/block-container'
import { getCurrentParagraph, getCurrentContainer } from '../../../word/blocks/container-cursor'
import { applyingToAll, isSelectionUse } from '../../../word/blocks/container-selection'
import { enterText } from '../../../word/blocks/container-typing'
import { removeSelected, removeSelectedText } from '../../../word/blocks/enter-and-delete'
import { insertAtCursor } from '../../../word/blocks/fragment-insertion'
import { CSelectedFragment } from '../../../word/blocks/selected-fragment'
import { createTextRun } from '../../../word/text/fields/field-result'
import { typingPlace } from '../../../word/text/cursor/text-walk'
import type { DeleteDirection } from '../../../word/text/typing/typing'
import type { CRunProps } from '../../../word/text/props/run-props'
import { TextAutofit } from '../../base/constants/drawing-codes'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { getBodyProps } from '../shape-text/body-props'
import { Shape } from '../objects/shape'
import { CShapeGroup } from '../objects/shape-group'
import { applyToPlaceholderListStyle } from '../shape-text/placeholder-list-style'
import { fitToText } from '../shape-text/text-autofit'
import { outermostOf, runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { refitGroup } from './grouping'
import { removeSelectedDrawings } from './remove-drawings'
import { getNearDrawings, getSelectedDrawings, isTextProtected } from './selection'
import { ensureTextTarget } from './text-editing'
import { getEditedText, getTextTargetDrawing, textOf } from './text-target'
import { withConnectors } from './tracks/connector'

/** A text that a command is about. */
interface MeantText {
  readonly drawing: GraphicObjectBase
  readonly text: CBlockContainer
  /** It is meant as a whole, whatever is selected in it. */
  readonly isWhole: boolean
}

/** The drawing whose text is edited, or else all that are selected, and what stands in selected groups. */
function getMeantDrawings(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  const target = getTextTargetDrawing(controller)
  if (target) return [target]
  return getSelectedDrawings(controller).flatMap(drawing =>
    drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing],
  )
}

export function getMeantTexts(controller: GraphicObjectsController): readonly MeantText[] {
  const isWhole = getTextTargetDrawing(controller) === undefined
  return getMeantDrawings(controller).flatMap(drawing => {
    const text = textOf(drawing)
    return text ? [{ drawing, text, isWhole }] : []
  })
}

/** After a group got another size, texts in it shrink that do so. Its shapes keep the sizes that it gives them. */
export function fitTextsInGroup(group: CShapeGroup): void {
  outermostOf(group).recalculate()
  for (const member of group.allDrawings) {
    if (member instanceof Shape && getBodyProps(member).textFit?.type === TextAutofit.normAutofit) fitToText(member)
  }
}

/** After a change of the text or the size, the text shrinks or its shape grows, as the shape says. Part of the step. */
export function fitShape(controller: GraphicObjectsController, drawing: GraphicObjectBase): void {
  if (drawing instanceof CShapeGroup) fitTextsInGroup(drawing)
  if (!(drawing instanceof Shape)) return
  const fit = (): void => {
    if (fitToText(drawing) && drawing.group) refitGroup(drawing.group)
  }
  const mayGrow = getBodyProps(drawing).textFit?.type === TextAutofit.spAutoFit
  if (mayGrow) withConnectors(getNearDrawings(controller), [drawing], fit)
  else fit()
}

interface TextCommandOptions {
  readonly description?: number
  /** The shapes keep their sizes. */
  readonly keepsSize?: boolean
  /** The text is typed: nobody is asked for a lock where all type at once. */
  readonly skipsLock?: boolean
  /** Changes the text of a drawing in its own way, also where there is none yet. Where it answers false, the common change follows. */
  readonly special?: (drawing: GraphicObjectBase) => boolean
}

/** Changes texts as one step. False where they are protected: then nothing changes. */
export function runTextCommand(
  controller: GraphicObjectsController,
  change: (text: CBlockContainer) => void,
  { keepsSize = false, description = DrawingAction.FormatText, skipsLock = false, special }: TextCommandOptions = {},
): boolean {
  if (isTextProtected(controller)) return false
  const command = (): void => {
    const isWhole = getTextTargetDrawing(controller) === undefined
    for (const drawing of getMeantDrawings(controller)) {
      const text = textOf(drawing)
      const step = (): void => {
        if (special?.(drawing) !== true && text) change(text)
      }
      if (text && isWhole) applyingToAll(text, step)
      else step()
      if (!keepsSize) fitShape(controller, drawing)
    }
  }
  return runSelectionCommand(controller, command, { description, skipsLock }) === true
}

/** Changes only what texts look like. That of layouts and masters changes on all slides that follow them. */
export function formatTexts(
  controller: GraphicObjectsController,
  change: (text: CBlockContainer) => void,
  options: TextCommandOptions = {},
): boolean {
  return runTextCommand(controller, change, {
    special: drawing => applyToPlaceholderListStyle(drawing, change),
    ...options,
  })
}

/** Types text in the place of the selection. The only selected drawing gets a text if it has none. */
export function typeText(controller: GraphicObjectsController, text: string, description: number): boolean {
  if (isTextProtected(controller)) return false
  const command = (): void => {
    ensureTextTarget(controller)
    const target = getTextTargetDrawing(controller)
    const edited = target && textOf(target)
    if (!edited) return
    enterText(edited, text)
    fitShape(controller, target)
  }
  const { typesTogether: skipsLock = false } = controller.owner
  return runSelectionCommand(controller, command, { description, skipsLock }) === true
}

/** Types characters by their codes. Answers whether a text has the cursor afterwards. */
export function enterTextCodes(controller: GraphicObjectsController, codes: number | readonly number[]): boolean {
  if (!controller.owner.canEdit) return false
  if (isTextProtected(controller)) return true
  typeText(controller, String.fromCodePoint(...[codes].flat()), DrawingAction.TypeText)
  scrollToTextCursor(controller)
  return getTextTargetDrawing(controller) !== undefined
}

/** Where a finger types, the soft keyboard takes half of the view: the cursor comes back into sight. */
export function scrollToTextCursor(controller: GraphicObjectsController): void {
  const text = getEditedText(controller)
  if (text) controller.owner.scrollToCursor?.(text)
}

interface InsertedTextProps {
  readonly runProps?: Readonly<CRunProps>
  /** The text stays selected afterwards. */
  readonly selects?: boolean
}

/** Puts text in the place of the selection. It looks like the text there, but for what `props` sets. */
export function insertTextWithProps(
  controller: GraphicObjectsController,
  inserted: string,
  { runProps, selects = false }: InsertedTextProps = {},
): void {
  const insert = (text: CBlockContainer): void => {
    removeSelectedText(text)
    const paragraph = getCurrentParagraph(text)
    const pr = paragraph && typingPlace(paragraph)?.run.pr.copy()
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

/** Removes text beside the cursor, or what is selected. False when that is protected, or nothing is selected. */
export function removeSelection(
  controller: GraphicObjectsController,
  direction: DeleteDirection = 'backwards',
  { keepsSize = false } = {},
): boolean {
  if (!getTextTargetDrawing(controller)) return removeSelectedDrawings(controller)
  const remove = (text: CBlockContainer): void => void removeSelected(text, direction)
  return runTextCommand(controller, remove, { description: DrawingAction.Remove, keepsSize })
}

/** What is selected, as plugins and menus ask. */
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
