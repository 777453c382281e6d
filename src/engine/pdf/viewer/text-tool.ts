/** Tools that mark text, or content to be redacted, when the user has dragged a finger or the mouse over it. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import { addMarkup, addRedactMarks, type MarkupColor } from '../annotations/markup-commands'
import { setMouseDownObject } from '../document/active-object'
import type { PdfEditor } from '../editor/pdf-editor'
import type { PdfAnnotationType } from '../module/pdf-codes'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a tool for marking text has been switched off. */
    zyl_onMarkerFormatChanged: [type: number, isOn: boolean]
  }
}

export type TextTool =
  | {
      readonly kind: 'markup'
      readonly type: PdfAnnotationType
      readonly color: MarkupColor
      readonly isOneShot: boolean
    }
  | { readonly kind: 'redaction'; readonly isOneShot: boolean }

/** Smallest width and height of a redacted area, in points. A smaller one counts as a tap. */
const leastArea = 4

/** One press with a text tool, until it is released. Points are in layout pixels of the view. */
export class TextToolDrag {
  private readonly editor: PdfEditor
  private readonly tool: TextTool
  private readonly start: Point
  /** Whether an area is redacted instead of text, because the press didn't begin on text. */
  private readonly isArea: boolean

  constructor(editor: PdfEditor, tool: TextTool, start: Point) {
    const { viewer } = editor
    const pagePoint = viewer.screenToPage(start)
    const isOnText =
      pagePoint !== undefined && (viewer.file?.hitTestText(pagePoint.page, pagePoint.x, pagePoint.y).glyph ?? -1) >= 0
    this.editor = editor
    this.tool = tool
    this.start = start
    this.isArea = tool.kind === 'redaction' && !isOnText
    if (pagePoint && !this.isArea) viewer.file?.startSelection(pagePoint.page, pagePoint.x, pagePoint.y)
  }

  move(point: Point): void {
    const { viewer } = this.editor
    if (this.isArea) return this.showArea(point)
    const pagePoint = viewer.screenToPage(point)
    if (pagePoint) viewer.file?.moveSelectionEnd(pagePoint.page, pagePoint.x, pagePoint.y)
  }

  end(point: Point): void {
    const { editor, tool } = this
    const { document, viewer } = editor
    if (tool.kind === 'redaction') {
      viewer.clearSelection()
      const marks = addRedactMarks(document, this.isArea ? this.areaTo(point) : (viewer.file?.selectionQuads ?? []))
      if (!tool.isOneShot || marks.length === 0) return
      editor.textTool = undefined
      setMouseDownObject(document, marks.at(-1))
      return
    }
    if (addMarkup(document, tool.type, tool.color).length === 0) return
    viewer.file?.clearSelection()
    if (!tool.isOneShot) return
    editor.textTool = undefined
    editor.raise('zyl_onMarkerFormatChanged', tool.type, false)
  }

  /** Shows the area in the same way as selected text. */
  private showArea(point: Point): void {
    const { viewer } = this.editor
    const [area] = this.areaTo(point)
    viewer.clearSelection()
    const [x = 0, y = 0, right = 0, , , bottom = 0] = (area?.quads[0] ?? []).map(length => length * millimetresPerPoint)
    if (area) viewer.addSelectionRect({ x, y, width: right - x, height: bottom - y, page: area.page })
  }

  private areaTo(point: Point) {
    const { viewer } = this.editor
    const from = viewer.screenToPage(this.start)
    const to = from && viewer.screenToPage(point, from.page)
    if (!from || !to) return []
    const [xs, ys] = [
      [from.x, to.x],
      [from.y, to.y],
    ].map(ends => ends.map(length => length / millimetresPerPoint).sort((a, b) => a - b)) as [number[], number[]]
    const [left = 0, right = 0, top = 0, bottom = 0] = [...xs, ...ys]
    if (right - left < leastArea || bottom - top < leastArea) return []
    return [{ page: from.page, quads: [[left, top, right, top, left, bottom, right, bottom]] }]
  }
}
