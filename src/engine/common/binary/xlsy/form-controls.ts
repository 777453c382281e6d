/** The binary form of the form controls on a sheet. Unknown records beside them are saved again unchanged. */
import type { Worksheet } from '../../../cell/model/worksheet'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { isFormControl } from '../../../cell/model/controls/control-fields'
import { FormControlProps } from '../../../cell/model/controls/control-props'
import { CFormControlShape } from '../../../cell/model/controls/control-shape'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { propertyList, recordList, repeated } from '../../base/records/forms'
import { int32, list, nested, record, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { presetGeometry } from '../../drawing/geometry/preset-geometries'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { Shape } from '../../drawing/objects/shape/shape'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import { numbered, copyFields } from '../stored-fields'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords } from './record-kinds'
import { formControlNumbers, formControlPropNumbers, listEntry, SheetRecord } from './record-numbers'
import { placedDrawingForms, placedDrawingRows, readAnchor, storeDrawing } from './stored-drawing'
import { loaderOf } from './theme-and-pictures'

class StoredControl extends record({
  ...placedDrawingRows,
  props: nested(FormControlProps),
  items: list(string),
  /** Number of drawings behind the control. If it is missing, the control is in front of all drawings. */
  drawingsBehind: int32,
}) {}

const storedControl = recordList(
  StoredControl,
  numbered(formControlNumbers, {
    ...placedDrawingForms,
    props: propertyList(FormControlProps, formControlPropNumbers),
    items: repeated(string),
  }),
)

/** Records that are not shown but saved again unchanged: settings of the sheet, and controls without a place on it. */
const unread = new WeakMap<Worksheet, readonly (readonly [type: number, body: Uint8Array])[]>()

sheetRecords.register(SheetRecord.Controls, {
  isCopied: true,
  write(sheet, context) {
    const { writer, stream, selection } = context
    sheet.drawings.list.forEach((control, drawingsBehind) => {
      if (!isFormControl(control) || (selection && !control.selected)) return
      const stored = copyFields(StoredControl, storeDrawing(control, context))
      stored.props = control.formProps
      stored.items = control.formProps.items
      if (!selection) stored.drawingsBehind = drawingsBehind
      writer.writeItem(listEntry, () => storedControl.write(stream, stored))
    })
    if (selection) return
    for (const [type, body] of unread.get(sheet) ?? []) writer.writeItem(type, () => stream.writeBytes(body))
  },
  read(sheet, context) {
    if (context.purpose === 'data') return
    const { stream, reader } = context
    const unreadRecords: [number, Uint8Array][] = []
    const controls: (readonly [CFormControlShape, number | undefined])[] = []
    reader.readRecords(stream.bytesLeft, (type, length) => {
      const body = stream.readBytes(length)
      const stored = type === listEntry ? storedControl.read(new BinaryStreamReader(body)) : undefined
      const control = stored && readControl(stored, sheet, context)
      if (control) controls.push([control, stored.drawingsBehind])
      else unreadRecords.push([type, body])
      // Settings have one byte each. A longer record may refer to pictures.
      if (!control && length > 1) loaderOf(context).keepAllPictures()
      return ReadResult.ReadOk
    })
    if (unreadRecords.length > 0) unread.set(sheet, unreadRecords)
    if (controls.length === 0) return
    sheet.drawings.isBeingRead = true
    // The controls are put between the other drawings, which are read later.
    context.whenSheetsAreRead(() =>
      runWithoutHistory(() => {
        for (const [control, position] of controls) insertDrawingIntoSheet(sheet, control, position)
      }),
    )
  },
})

/** Returns undefined if the control has no place on the sheet, or no shape. */
function readControl(
  stored: StoredControl,
  { drawings }: Worksheet,
  context: XlsyOpenContext,
): CFormControlShape | undefined {
  const { graphicObject, clientData, props, items, from, pos } = stored
  if (!graphicObject || !(from ?? pos)) return undefined
  const reader = new BinaryStreamReader(graphicObject)
  const shape = loaderOf(context).readDrawing(reader, graphicObject.length, drawings)
  if (!(shape instanceof Shape)) return undefined
  const control = new CFormControlShape()
  const ownProps = shape.props.copy()
  const spPr = ownProps.spPr.copy()
  spPr.geometry = presetGeometry('rect')
  ownProps.spPr = spPr
  ownProps.txBody ??= new CShapeTextBody()
  control.props = ownProps.share()
  control.adoptText()
  const formProps = props?.copy() ?? new FormControlProps()
  formProps.items = items
  control.formProps = formProps.share()
  if (clientData) runWithoutHistory(() => drawingFields.clientData.set(control, clientData))
  control.drawingBase = readAnchor(control, stored)
  return control
}
