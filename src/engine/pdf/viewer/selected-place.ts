import { millimetresPerPoint } from '../../common/base/constants/units'
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { selectedTextRect } from '../../common/page/text-ends'
import type { PageRect } from '../../word/text/block-element'
import { areaOnPage } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import type { PointRect } from '../module/rendering-module'
import { findSelectionEnds } from './overlay-painting'
import type { CPdfViewer } from './pdf-viewer'

/**
 * Returns the area of the selected object, in mm on its page as it is shown. Returns undefined for form fields, and
 * while the text of a drawing is being edited.
 */
export function findSelectedObject({
  active,
  pageDrawings,
}: CPdfDocument): (PointRect & { readonly page: number }) | undefined {
  const { current } = active
  const isField = current?.layer === 'fields'
  if (!current?.page || isField || getEditedText(pageDrawings.controller)) return undefined
  const { object } = getTouchAnswers(pageDrawings.controller)
  if (!object) return { ...areaOnPage(current.page, current.bounds), page: current.page.index }
  const [left, top, right, bottom] = [object.left, object.top, object.right, object.bottom].map(
    length => length / millimetresPerPoint,
  ) as [number, number, number, number]
  return { ...areaOnPage(current.page, { left, top, right, bottom }), page: object.page }
}

/** Returns the place of the selected object, the selected text, or the caret, on its page as it is shown. */
export function findSelectedPlace(viewer: CPdfViewer): PageRect | undefined {
  const object = findSelectedObject(viewer.editor.document)
  if (object) {
    const { left: x, top: y, right, bottom, page } = object
    return { x, y, width: right - x, height: bottom - y, page }
  }
  const { bounds, transform } = findSelectionEnds(viewer) ?? {}
  return bounds ? selectedTextRect(bounds, transform) : viewer.cursorOnPage
}
