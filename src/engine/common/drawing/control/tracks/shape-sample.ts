import { objectRegistry } from '../../../base/object-registry'
import type { FillBox } from '../../../graphics/renderer-base'
import { CDrawingTheme } from '../../format/theme'
import type { DrawingParent } from '../../objects/drawing-parent'
import { drawingFields } from '../../objects/drawing-props'
import type { Shape } from '../../objects/shape/shape'
import { createShape, type NewShapeContext } from '../../objects/shape/shape-factory'
import type { GraphicObjectsController } from '../controller'

/** Returns the settings for new shapes that depend on the document. */
export function newShapeContext({ owner }: GraphicObjectsController): NewShapeContext {
  const { theme } = owner.colorContext ?? {}
  return {
    theme: theme instanceof CDrawingTheme ? theme : undefined,
    isWordShape: owner.isWordDocument === true,
    showsTextBoxes: true,
  }
}

/**
 * Creates a temporary shape that shows how a new shape will look. It is not registered and never becomes part of the
 * document.
 */
export function createSample(controller: GraphicObjectsController, preset: string, box: FillBox): Shape {
  const { colorContext } = controller.owner
  const page: DrawingParent = { id: '', drawingParentKind: 'slide', colorContext, onDrawingChanged() {} }
  return objectRegistry.withoutRegistration(() => {
    const sample = createShape(preset, box, newShapeContext(controller))
    drawingFields.deleted.put(sample, false)
    drawingFields.parent.put(sample, page)
    sample.recalculate()
    return sample
  })
}
