import type { CFillSpec } from '../../format/fills'
import type { CLineSpec } from '../../format/lines'
import { shapeFields } from '../drawing-props'
import type { GraphicObjectBase } from '../graphic-object-base'

/** Fill and line of a drawing, or of a selected part of it. */
export interface EditedLook {
  /** Fill with which the drawing or part is painted. */
  readonly brush: Readonly<CFillSpec> | undefined
  /** Line with which the drawing or part is painted. */
  readonly pen: Readonly<CLineSpec> | undefined
  /** Fill that was set for the drawing or part, which can be missing or incomplete. */
  readonly fill: Readonly<CFillSpec> | undefined
  /** Line that was set for the drawing or part, which can be missing or incomplete. */
  readonly line: Readonly<CLineSpec> | undefined
  setFill(fill: Readonly<CFillSpec> | undefined): void
  setLine(line: Readonly<CLineSpec> | undefined): void
}

/** Returns the fill and line that commands change: those of the selected part, or else of the drawing. */
export function editedLookOf(drawing: GraphicObjectBase): EditedLook {
  const { brush, innerSelection, pen, props } = drawing
  return (
    innerSelection?.look ?? {
      brush,
      pen,
      fill: props.spPr.fill,
      line: props.spPr.ln,
      setFill: fill => shapeFields.fill.set(drawing, fill),
      setLine: line => shapeFields.ln.set(drawing, line),
    }
  )
}
