import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingAlignH,
  DrawingRelationH,
  DrawingRelationV,
} from './drawing-position'

/** Where a drawing or a table floats: so many mm from the left end of something, or at one side of it. */
export function across(
  place: number | keyof typeof DrawingAlignH,
  from: keyof typeof DrawingRelationH = 'column',
): CDrawingPositionH {
  const RelativeFrom = DrawingRelationH[from]
  return typeof place === 'number'
    ? new CDrawingPositionH({ RelativeFrom, Value: place })
    : new CDrawingPositionH({ RelativeFrom, Align: true, Value: DrawingAlignH[place] })
}

/** So many mm below the top of something. */
export function down(offset: number, from: keyof typeof DrawingRelationV): CDrawingPositionV {
  return new CDrawingPositionV({ RelativeFrom: DrawingRelationV[from], Value: offset })
}
