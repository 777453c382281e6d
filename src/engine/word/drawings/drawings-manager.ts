import { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { Document } from '../document/document'
import { CDrawingsController } from './drawings-controller'
import { FloatingLayout } from './floating-layout'
import './word-drawing-rules'
import { WordDrawingOwner } from './word-drawing-owner'

/** Manages the drawings of a text document: their places on the pages and their selection. */
export class WordDrawingsManager extends GraphicObjectsController {
  declare readonly owner: WordDrawingOwner
  readonly document: Document
  readonly layout: FloatingLayout
  /** Place of the pointer during a press. A dragged inline drawing is inserted there. */
  pointerPlace: { readonly x: number; readonly y: number; readonly page: number } | undefined = undefined

  /** Also sets the `drawings` of the document. */
  constructor(document: Document) {
    super(new WordDrawingOwner(document))
    this.document = document
    this.layout = new FloatingLayout(document)
    this.owner.manager = this
    document.drawings = new CDrawingsController(this)
  }
}

/** Returns the manager of a document. Undefined for documents that aren't open in an editor. */
export function drawingsOf({ drawings }: Document): WordDrawingsManager | undefined {
  return drawings instanceof CDrawingsController ? drawings.manager : undefined
}
