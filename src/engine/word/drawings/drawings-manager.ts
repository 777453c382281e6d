import { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { Document } from '../document/document'
import { CDrawingsController } from './drawings-controller'
import { FloatingLayout } from './floating-layout'
import './word-drawing-rules'
import { WordDrawingOwner } from './word-drawing-owner'

/** The drawings of a text document: where they stand on its pages, and what is selected of them. */
export class WordDrawingsManager extends GraphicObjectsController {
  declare readonly owner: WordDrawingOwner
  readonly document: Document
  readonly layout: FloatingLayout
  /** Where the pointer is during a press. An inline drawing that is dragged goes there. */
  pointerPlace: { readonly x: number; readonly y: number; readonly page: number } | undefined = undefined

  /** The document's `drawings` from now on. */
  constructor(document: Document) {
    super(new WordDrawingOwner(document))
    this.document = document
    this.layout = new FloatingLayout(document)
    this.owner.manager = this
    document.drawings = new CDrawingsController(this)
  }
}

/** The manager of a document; undefined for documents that nobody edits. */
export function drawingsOf({ drawings }: Document): WordDrawingsManager | undefined {
  return drawings instanceof CDrawingsController ? drawings.manager : undefined
}
