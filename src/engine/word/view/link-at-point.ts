import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { linkReach } from '../../common/drawing/control/commands/hyperlink-commands'
import { maySelect } from '../../common/drawing/control/selection/selection'
import { textOf } from '../../common/drawing/control/text/text-target'
import { hitInBounds } from '../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { hitFillArea } from '../../common/drawing/objects/shape/shape-hit-tests'
import { columnAt as columnInShape, hitTextArea } from '../../common/drawing/shape-text/shape-text-hits'
import type { PagePoint } from '../../common/page/view-port'
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import { toLocalPoint } from '../blocks/container-hit-tests'
import { selectedDrawings } from '../blocks/container-selection'
import { moveCursorToPoint } from '../blocks/pointer-selection'
import type { Document } from '../document/document'
import { columnOfText, textAt } from '../document/document-pointer'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText, makeTextCurrent } from '../document/position-types'
import { holderOf } from '../drawings/drawing-holders'
import { isOnBodyText } from '../drawings/drawing-layer-hit'
import { drawingsOf } from '../drawings/drawings-manager'
import { layerOf } from '../drawings/page-drawing-lists'
import { setCurrentPart } from '../sections/header-footer-controller'
import { CHeaderFooterPart } from '../sections/header-footer-part'
import type { HyperlinkTarget } from '../text/containers/hyperlink-container'
import { complexFieldsAt } from '../text/fields/fields-at-cursor'
import { FieldKind } from '../text/fields/instruction-rows'
import { updateInterfaceState } from '../text/paragraph/interface-items'
import type { CParagraph } from '../text/paragraph/paragraph'
import { cursorPlace } from '../text/cursor/text-walk'

/** Largest distance above or below the text at which a finger still hits a link, in mm. */
const reach = 4

/**
 * Returns the target of the link at a point, in the text or in a drawing. A drawing hides the text behind it. Moves the
 * cursor to the point, which has no visible effect in read-only mode.
 */
export function linkAt(document: Document, point: PagePoint): HyperlinkTarget | undefined {
  if (selectedDrawings(currentText(document))) document.drawings?.leave()
  document.removeSelection()
  const drawing = drawingAt(document, point)
  if (!drawing) {
    const found = textAt(document, point)
    makeTextCurrent(document, found)
    // The same header is laid out anew for each page that shows it.
    if (found.owner instanceof CHeaderFooterPart) setCurrentPart(found.owner, point.page)
    return linkIn(found, point, columnOfText(document, found, point))
  }
  const text = textOf(drawing)
  return (text && linkIn(text, point, columnInShape(text, point.x, point.y))) ?? linkAround(document, drawing)
}

/** Returns the topmost drawing at a point. It can be a member of a group. */
function drawingAt(document: Document, point: PagePoint): GraphicObjectBase | undefined {
  const { x, y, page } = point
  const drawings = drawingsOf(document)?.owner.getDrawings(page) ?? []
  const found = drawings.flatMap(leavesOf).findLast(drawing => {
    if (!maySelect(drawing) || !hitInBounds(drawing, x, y)) return false
    return hitFillArea(drawing, x, y) || (drawing instanceof Shape && hitTextArea(drawing, x, y))
  })
  const holder = found && holderOf(outermostOf(found))
  return holder && layerOf(holder) === 'behind' && isOnBodyText(document, point) ? undefined : found
}

/** Returns the target of the link that contains the drawing, because pictures can be in a link like characters. */
function linkAround(document: Document, drawing: GraphicObjectBase): HyperlinkTarget | undefined {
  const holder = holderOf(outermostOf(drawing))
  const { run } = holder ?? {}
  if (!holder || !run?.paragraph) return undefined
  moveCursorToPlace(document, { run, position: run.elements.indexOf(holder) })
  return linkAtCursor(run.paragraph)
}

function linkIn(text: CBlockContainer, { x, y }: PagePoint, column: number): HyperlinkTarget | undefined {
  moveCursorToPoint(text, x, y, column)
  const cursor = refreshCursorPosition(text)
  const local = toLocalPoint(text, x, y)
  const isNear =
    cursor &&
    Math.abs(cursor.x - local.x) < linkReach(cursor.height) &&
    cursor.y - reach < local.y &&
    local.y < cursor.y + cursor.height + reach
  if (!isNear) return undefined
  const paragraph = getCurrentParagraph(text)
  return paragraph && linkAtCursor(paragraph)
}

/**
 * Fields that show a text, a page number or a note number from another place. They are links to it if their instruction
 * has the switch "h".
 */
const references: ReadonlySet<FieldKind> = new Set([FieldKind.Ref, FieldKind.PageRef, FieldKind.NoteRef])

function linkAtCursor(paragraph: CParagraph): HyperlinkTarget | undefined {
  let link: HyperlinkTarget | undefined
  updateInterfaceState(paragraph, { onHyperlink: found => (link = found) })
  if (link) return link
  const place = cursorPlace(paragraph)
  const field =
    place && complexFieldsAt(paragraph, place).findLast(({ instruction }) => references.has(instruction.kind))
  return field?.instruction.has('h') ? { anchor: field.instruction.args[0] } : undefined
}
