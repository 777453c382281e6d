import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { RendererBase } from '../../graphics/renderer-base'
import { copyDrawingProps, type DrawingCopyOptions } from '../../drawing/objects/copy-options'
import { DrawingWithAlternative } from '../../drawing/objects/drawing-with-alternative'
import type { DrawingKind } from '../../drawing/objects/graphic-object-base'

/** Class numbers from 8,500 on, for drawings of unknown kinds (see `ZylDFH`). */
const KeptDrawingDFH = { Drawing: 8500 } as const

/**
 * A drawing of an unknown kind, such as a chart of a newer version. It can be moved, resized, copied and grouped like
 * others, and is saved again unchanged.
 */
export class KeptDrawing extends DrawingWithAlternative {
  get kind(): DrawingKind {
    return 'kept'
  }

  get classNumber(): number {
    return KeptDrawingDFH.Drawing
  }

  copy(options?: DrawingCopyOptions): KeptDrawing {
    const copy = new KeptDrawing()
    copyDrawingProps(this, copy, options)
    this.copyAlternativeTo(copy, options)
    return copy
  }

  draw(renderer: RendererBase): void {
    this.drawAlternative(renderer)
  }
}

registerObjectClass(KeptDrawingDFH.Drawing, id => new KeptDrawing(id))
