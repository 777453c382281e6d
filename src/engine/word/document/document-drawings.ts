import type { RendererBase } from '../../common/graphics/renderer-base'
import type { FloatingObjects, SelectedDrawings } from '../blocks/container-owner'

/** Where drawings lie: above the text, in its lines, or under it. */
export type DrawingLayer = 'front' | 'inline' | 'behind'

/** The drawings of a document. Whoever keeps them puts them into `Document.drawings`. */
export interface DocumentDrawings extends SelectedDrawings {
  /** What text flows around; undefined while nothing floats, since layout is faster then. */
  readonly floats: FloatingObjects | undefined
  drawLayer(page: number, layer: DrawingLayer, renderer: RendererBase): void
  /** The topmost drawing at a point, in mm on the page. */
  layerAt(x: number, y: number, page: number): DrawingLayer | undefined
}
