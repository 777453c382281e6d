import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { PointRect } from '../module/rendering-module'
import type { CPdfAnnotation } from './annotation'

/** What is special about one kind of annotations. Points are those of the unturned page. */
export interface AnnotationKind {
  /** Draws it from its fields, whatever the file shows. `zoom` is 1 on paper. */
  paint?(annotation: CPdfAnnotation, renderer: RendererBase, zoom: number): void
  /** Where a press hits it, and what is marked while it is selected. Missing: its rectangle. */
  outlines?(annotation: CPdfAnnotation): readonly (readonly Point[])[]
  /** Missing: its rectangle. */
  bounds?(annotation: CPdfAnnotation, zoom: number): PointRect
  /** It follows the finger that holds it. */
  readonly isMovable?: boolean
}
