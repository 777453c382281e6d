/*
 * Answers two questions about a point on a page: which layer holds the drawing that a press there
 * would hit, and whether body text or a table lies under it. The first asks the drawing controller
 * for its cursor, then goes from the object found to the text element that holds its outermost
 * group, which decides the layer. The second reads only the document's layout: columns, then
 * paragraph parts, then lines.
 */
import { cursorInfoAt } from '../../common/drawing/control/controller'
import type { DrawingPointer } from '../../common/drawing/control/gestures/pointer-state'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { objectRegistry } from '../../common/base/object-registry'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Document } from '../document/document'
import type { DrawingLayer } from '../document/document-drawings'
import { columnsOnPage } from '../layout/page-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { PagePlace } from './anchors'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'
import { layerOf } from './page-drawing-lists'

/**
 * Default pointer, a single left press without modifier keys, so that the lookup answers for a
 * press even if no button is down.
 */
const hovering: DrawingPointer = {
  isPressed: true,
  button: 'left',
  clickCount: 1,
  ctrl: false,
  shift: false,
  isFinger: false,
}

interface LayerHitOptions {
  /** Whether drawings that aren't selected are ignored. */
  readonly onlySelected?: boolean
  /** Whether text inside drawings is ignored. */
  readonly skipsText?: boolean
  readonly pointer?: DrawingPointer
}

/** Returns the layer of the drawing that a press at the point would hit. Handles are in front of everything. */
export function getDrawingLayerAt(
  manager: WordDrawingsManager,
  { x, y, page }: PagePlace,
  { onlySelected = false, skipsText = false, pointer = hovering }: LayerHitOptions = {},
): DrawingLayer | undefined {
  const info = cursorInfoAt(manager, pointer, x, y, page)
  if (!info || (info.cursor === 'text' && skipsText)) return undefined
  const drawing = objectRegistry.get(info.objectId)
  // The ID may belong to something other than a drawing. That has no selection to check, so it
  // counts as in front unless only selected drawings matter.
  if (!(drawing instanceof GraphicObjectBase)) return onlySelected ? undefined : 'front'
  if (onlySelected && !drawing.selected) return undefined
  if (info.isHandle) return 'front'
  const holder = holderOf(outermostOf(drawing))
  return holder && layerOf(holder)
}

/** Whether the point is on a line of body text or inside a table, and not on empty space. */
export function isOnBodyText({ columns, content }: Document, { x, y, page }: PagePlace): boolean {
  for (const column of columnsOnPage(columns, page)) {
    if (x < column.x || column.xLimit < x) continue
    for (let index = column.first; index <= column.last; index++) {
      const element = content[index]
      if (!element) continue
      if (!isParagraph(element)) {
        const { left, top, right, bottom } = element.getPartBounds(0)
        if (element.placement.page === page && left <= x && x <= right && top <= y && y <= bottom) return true
        continue
      }
      for (const part of element.parts) {
        if (part.page !== page || y < part.bounds.top || part.bounds.bottom < y) continue
        for (const line of element.lines.slice(part.firstLine, part.lastLine + 1)) {
          // Line edges are relative to the part: with `part.y` 100, a line from 20 to 35 covers
          // 120 to 135 on the page.
          if (y < part.y + line.top || part.y + line.bottom < y) continue
          // The first line at this height decides, so a point beside its ranges or in a gap
          // between them gives false without a look at later content.
          return line.ranges.some(range => range.visibleX <= x && x <= range.visibleX + range.width)
        }
      }
    }
  }
  return false
}
