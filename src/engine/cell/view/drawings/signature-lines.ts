import { runObjectsCommand } from '../../../common/drawing/control/commands/command-protocol'
import { DrawingAction } from '../../../common/drawing/control/commands/drawing-actions'
import { createSignatureLineShape } from '../../../common/drawing/control/commands/drawing-builders'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { CFillSpec, CPictureFillSpec, CStretch } from '../../../common/drawing/format/fills'
import type { CSignatureLine } from '../../../common/drawing/format/signature-line'
import { drawingFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import { placeAtCell } from './insert-drawings'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a signature line was added, changed or removed from its sheet. */
    zyl_onAddSignature: [id: string | undefined]
  }
}

interface SignatureLook {
  /** Width in mm. */
  readonly width: number
  /** Height in mm. */
  readonly height: number
  /** Address of a picture of the line. */
  readonly imageAddress: string
}

/** Adds a signature line at the active cell, or changes the one in the workbook that has the id of `settings`. */
export function addSignatureLine(
  objects: SheetDrawingObjects,
  settings: Readonly<CSignatureLine>,
  look: SignatureLook,
): void {
  const { controller, sheet, book } = objects
  if (!objects.canEdit) return
  const known = sheet.workbook.sheets
    .flatMap(({ drawings }) => drawings.list)
    .find(({ props }) => settings.id !== undefined && props.signatureLine?.id === settings.id)
  const change = (): void => {
    if (known) {
      drawingFields.signatureLine.set(known, settings.copy())
      const picture = new CPictureFillSpec({ rasterImageId: look.imageAddress, stretch: new CStretch() })
      shapeFields.fill.set(known, new CFillSpec({ fill: picture }))
      book.editor.raise('zyl_onAddSignature', settings.id)
      return
    }
    const shape = createSignatureLineShape(settings, undefined, look)
    const { x, y } = placeAtCell(objects, look)
    const frame = shape.getFrame().copy()
    shapeFields.xfrm.set(shape, Object.assign(frame, { offX: x, offY: y }))
    clearSelection(controller)
    objects.insertDrawing(shape)
    selectDrawing(controller, shape, 0)
    book.editor.raise('zyl_onAddSignature', shape.props.signatureLine?.id)
  }
  runObjectsCommand(controller, change, known ? [known] : [], { description: DrawingAction.AddShape })
}
