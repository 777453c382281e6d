import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingAlignH,
  DrawingRelationH,
  DrawingRelationV,
} from './drawing-position'

/**
 * Creates the horizontal position of a drawing or table: an offset in mm from the left edge of a reference, or an
 * alignment.
 */
export function across(
  offsetOrAlignment: number | keyof typeof DrawingAlignH,
  from: keyof typeof DrawingRelationH = 'column',
): CDrawingPositionH {
  const RelativeFrom = DrawingRelationH[from]
  return typeof offsetOrAlignment === 'number'
    ? new CDrawingPositionH({ RelativeFrom, Value: offsetOrAlignment })
    : new CDrawingPositionH({ RelativeFrom, Align: true, Value: DrawingAlignH[offsetOrAlignment] })
}

/** Creates the vertical position of a drawing or table: an offset in mm from the top of a reference. */
export function down(offset: number, from: keyof typeof DrawingRelationV): CDrawingPositionV {
  return new CDrawingPositionV({ RelativeFrom: DrawingRelationV[from], Value: offset })
}
