/*
 * Builds a form control with an optional caption and puts it on a sheet over a range of cells. The
 * properties and the anchor are assigned directly, then geometry, name and text are set through
 * field setters with history switched off. Insertion comes last, so the sheet receives a control
 * that is already complete.
 */
import { TextAnchor } from '../../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { CNvCommonProps } from '../../../common/drawing/format/non-visual-properties'
import { CTextBodyProps } from '../../../common/drawing/format/text-body-properties'
import { presetGeometry } from '../../../common/drawing/geometry/preset-geometries'
import { drawingFields, nonVisualFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import { createShapeText } from '../../../common/drawing/objects/shape/shape-copy'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { CShapeTextBody, CShapeTextBodyProps } from '../../../common/drawing/shape-text/shape-text-body'
import { createTextRun } from '../../../word/text/fields/field-result'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { DrawingAnchor } from '../drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../drawings/sheet-drawings'
import type { Worksheet } from '../worksheet'
import { ControlType, FormControlProps } from './control-props'
import { CFormControlShape } from './control-shape'

const insets = { lIns: 1, rIns: 1, tIns: 0, bIns: 0 }
const captionProps = new CRunProps({ FontSize: 10 }).share()

/** Adds a form control that covers these cells, as if it had been read from a file. */
export function addFormControl(
  sheet: Worksheet,
  objectType: ControlType,
  cells: string,
  { caption = '', ...props }: ConstructorParameters<typeof FormControlProps>[0] & { readonly caption?: string } = {},
): CFormControlShape {
  const control = new CFormControlShape()
  // A plain assignment doesn't reach `onFieldChanged`, so references in `props` are registered
  // only when the control is placed.
  control.formProps = new FormControlProps({ objectType, ...props }).share()
  // The address must name a range, otherwise the destructuring throws.
  const { c1, r1, c2, r2 } = sheet.getRangeByAddress(cells)!.rectangle
  // The end is the start of the next column and row, because the offsets are 0. With `c1` = 1 and
  // `c2` = 2, the control runs from the start of column 1 to the start of column 3 and so covers
  // both columns.
  const [from, to] = [
    { fromCol: c1, fromRow: r1 },
    { toCol: c2 + 1, toRow: r2 + 1 },
  ]
  const coords = new CAnchorCoords({ ...from, ...to, fromColOff: 0, fromRowOff: 0, toColOff: 0, toRowOff: 0 })
  control.drawingBase = new DrawingAnchor(control, { kind: AnchorKind.TwoCell, coords: coords.share() })
  // The setup leaves no undo step, so a later undo can't take back part of it.
  runWithoutHistory(() => {
    shapeFields.geometry.set(control, presetGeometry('rect'))
    // An empty caption falls back to the address, so a control on B2 is named "Control B2".
    nonVisualFields.cNvPr.set(control, new CNvCommonProps({ name: caption || `Control ${cells}` }))
    const content = createShapeText()
    const [paragraph] = content.content
    if (isParagraph(paragraph)) {
      // Only the caption of a button is centred horizontally; other types keep the paragraph's own
      // alignment.
      if (objectType === ControlType.Button) paragraph.pr = new CParagraphProps({ Jc: Jc.Center }).share()
      paragraph.fill([createTextRun(caption, captionProps)])
    }
    // The text is centred vertically for every type.
    const bodyPr = new CTextBodyProps({ ...insets, anchor: TextAnchor.ctr }).share()
    drawingFields.txBody.set(control, new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, content })))
    insertDrawingIntoSheet(sheet, control)
  })
  return control
}
