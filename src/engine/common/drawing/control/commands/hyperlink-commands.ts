import { getCurrentParagraph } from '../../../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { getDropPlace, toLocalPoint } from '../../../../word/blocks/container-hit-tests'
import { isSelectionEmpty } from '../../../../word/blocks/container-selection'
import { removeSelectedText } from '../../../../word/blocks/enter-and-delete'
import { addHyperlink as addToText } from '../../../../word/text/containers/add-hyperlink'
import { addToContent, removeFromContent } from '../../../../word/text/containers/container-items'
import { CHyperlinkContainer, hyperlinkFields } from '../../../../word/text/containers/hyperlink-container'
import { parentsOf } from '../../../../word/text/containers/item-rows'
import { createTextRun } from '../../../../word/text/fields/field-result'
import { elementBehind } from '../../../../word/text/cursor/text-walk'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import { correctContent } from '../../../../word/text/paragraph/content-correction'
import { canAddHyperlink as canAddToText } from '../../../../word/text/paragraph/hyperlink-range'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { getPositionLineRange } from '../../../../word/text/run/run-cursor'
import {
  isSelectionEmpty as isParagraphSelectionEmpty,
  targetItems,
} from '../../../../word/text/cursor/paragraph-selection'
import { CHyperlinkSpec } from '../../format/hyperlink'
import { nonVisualFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { columnAt } from '../../shape-text/shape-text-hits'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { runTextCommand } from '../text/text-commands'
import { getEditedText, getTextTargetContent, getTextTargetDrawing } from '../text/text-target'

/** A link as the user interface provides it. Use openLink() to open it. */
export interface HyperlinkInfo {
  /** A web address, or "ppaction://…" for an action in a slide show. */
  readonly value: string
  readonly tooltip?: string | undefined
  /** Text that the link shows. If missing, the selected text or the link's current text is used. */
  readonly Text?: string | null | undefined
}

/** Returns the selected drawing if it can have a link as a whole, which is possible only on slides. */
function linkableDrawing(controller: GraphicObjectsController): GraphicObjectBase | undefined {
  const [drawing, ...others] = controller.owner.hasDrawingLinks ? getSelectedDrawings(controller) : []
  return others.length === 0 && (drawing?.kind === 'shape' || drawing?.kind === 'picture') ? drawing : undefined
}

/** Returns the selected drawing if it has a link. Undefined if several drawings are selected. */
export function getLinkedDrawing(controller: GraphicObjectsController): GraphicObjectBase | undefined {
  const [drawing, ...others] = getSelectedDrawings(controller)
  return others.length === 0 && drawing?.props.nonVisual.cNvPr.hlinkClick ? drawing : undefined
}

/**
 * Whether a link can be added to the selection. With `checksExisting`, the result is false if the selection already has
 * a link.
 */
export function canAddHyperlink(controller: GraphicObjectsController, checksExisting = false): boolean {
  const { owner } = controller
  const target = getTextTargetDrawing(controller)
  if (owner.refusesLinks || target?.innerSelection) return false
  const text = getEditedText(controller)
  if (text) {
    if (owner.isWordDocument && !target?.props.isWordShape) return false
    const [first, last] = (['first', 'last'] as const).map(inSelection => getCurrentParagraph(text, { inSelection }))
    return first !== undefined && first === last && canAddToText(first, { checksInside: checksExisting })
  }
  const drawing = linkableDrawing(controller)
  return drawing !== undefined && !(checksExisting && drawing.props.nonVisual.cNvPr.hlinkClick?.id)
}

/** Adds a link to the selected text or drawing. Returns null if no link was added to text. */
export function addHyperlink(controller: GraphicObjectsController, info: HyperlinkInfo): CHyperlinkContainer | null {
  const edited = getEditedText(controller)
  if (!edited) {
    linkDrawing(controller, info, linkableDrawing(controller), DrawingAction.AddHyperlink)
    return null
  }
  const { value: address, tooltip, Text: text } = info
  let added: CHyperlinkContainer | undefined
  const add = (): void => {
    if (text && !isSelectionEmpty(edited)) removeSelectedText(edited)
    const paragraph = getCurrentParagraph(edited)
    added = paragraph && addToText(paragraph, { address, tooltip, text: text || undefined })
  }
  runTextCommand(controller, add, { description: DrawingAction.AddHyperlink })
  return added ?? null
}

/** Changes a link in the edited text, by default the one at the cursor, or the link of the selected drawing. */
export function modifyHyperlink(
  controller: GraphicObjectsController,
  info: HyperlinkInfo,
  link = getHyperlinkAtCursor(controller),
): void {
  if (!getEditedText(controller)) {
    const drawing = getLinkedDrawing(controller) ?? linkableDrawing(controller)
    linkDrawing(controller, info, drawing, DrawingAction.ChangeHyperlink)
    return
  }
  if (!link) return
  const change = (): void => {
    hyperlinkFields.address.set(link, info.value)
    hyperlinkFields.tooltip.set(link, info.tooltip)
    if (info.Text) showText(link, info.Text)
  }
  runTextCommand(controller, change, { description: DrawingAction.ChangeHyperlink })
}

/** Replaces the text of a link. The new text is formatted like the start of the old one. */
function showText(link: CHyperlinkContainer, text: string): void {
  const [first] = runsOf(link)
  const run = createTextRun(text, first?.pr)
  while (link.content.length > 0) removeFromContent(link, 0)
  addToContent(link, 0, [run])
  if (link.paragraph) correctContent(link.paragraph)
}

/** Links a drawing as a whole. `description` is the name of the undo step. */
function linkDrawing(
  controller: GraphicObjectsController,
  { value, tooltip }: HyperlinkInfo,
  drawing: GraphicObjectBase | undefined,
  description: number,
): void {
  if (!drawing || value === '' || isObjectProtected(controller)) return
  const link = (): void => {
    const action = value.startsWith('ppaction') ? value : undefined
    const hlinkClick = new CHyperlinkSpec({ id: value, tooltip, action })
    nonVisualFields.cNvPr.set(drawing, Object.assign(drawing.props.nonVisual.cNvPr.copy(), { hlinkClick }))
  }
  runSelectionCommand(controller, link, { description })
}

/** Smallest value of `linkReach`, in mm. */
const leastReach = 4

/**
 * Returns the largest horizontal distance, in mm, between a point and the nearest gap between two letters of a link at
 * which the point still hits the link. In large letters, the middle of a letter is farther from its sides.
 */
export const linkReach = (lineHeight: number): number => Math.max(leastReach, lineHeight / 2)

/**
 * Returns the link at a point of the page, or undefined if there is none. Fingers may miss it by the height of a line.
 * Doesn't move the cursor.
 */
export function getHyperlinkAt(text: CBlockContainer, x: number, y: number): CHyperlinkContainer | undefined {
  const { place, point } = getDropPlace(text, columnAt(text, x, y), x, y) ?? {}
  const { run, position = 0 } = place ?? {}
  place?.release()
  if (!run || !point) return undefined
  const pressed = toLocalPoint(text, x, y)
  const isNear = pressed.y >= point.y - point.height && pressed.y <= point.y + 2 * point.height
  if (!isNear || Math.abs(pressed.x - point.x) > linkReach(point.height)) return undefined
  // The place before the first letter of a link is the end of the run before it.
  const next = elementBehind({ run, position })
  const isInLine = next && getPositionLineRange(next.run, next.position).line === point.line
  const runs = isInLine ? [run, next.run] : [run]
  if (pressed.x >= point.x) runs.reverse()
  return runs.flatMap(parentsOf).find(parent => parent instanceof CHyperlinkContainer)
}

/**
 * Returns the link at the cursor or at the start of the selection. Returns null if there is none, or if several
 * paragraphs are selected.
 */
export function getHyperlinkAtCursor(controller: GraphicObjectsController): CHyperlinkContainer | null {
  const text = getTextTargetContent(controller)
  if (!text || (text.selection.isUsed && text.selection.start !== text.selection.end)) return null
  const paragraph = text.content[text.selection.isUsed ? text.selection.start : text.cursor.index]
  if (!isParagraph(paragraph)) return null
  const indexes = targetItems(paragraph)
  const items = paragraph.content.slice(Math.min(...indexes), Math.max(...indexes) + 1)
  const hasSelection = !isParagraphSelectionEmpty(paragraph)
  const first = items.find(item => (hasSelection ? !item.isSelectionEmpty() : !item.isEmpty()))
  return first instanceof CHyperlinkContainer ? first : null
}
