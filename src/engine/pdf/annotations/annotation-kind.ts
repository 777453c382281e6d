import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { PointRect } from '../module/rendering-module'
import type { CPdfAnnotation } from './annotation'

/** Appearance and behaviour of one kind of annotation. Points are on the page before its rotation. */
export interface AnnotationKind {
  /** Draws the annotation from its fields, without the appearance in the file. `zoom` is 1 when printing. */
  paint?(annotation: CPdfAnnotation, renderer: RendererBase, zoom: number): void
  /**
   * Outlines of the area that reacts to a press and is marked during selection. By default, this is the rectangle of
   * the annotation.
   */
  outlines?(annotation: CPdfAnnotation): readonly (readonly Point[])[]
  /** Returns the area that the annotation covers. By default, this is its rectangle. */
  bounds?(annotation: CPdfAnnotation, zoom: number): PointRect
  /** Whether the annotation can be dragged. */
  readonly isMovable?: boolean
  /** Whether the annotation marks text, which people can still select below it. */
  readonly marksText?: boolean
}
