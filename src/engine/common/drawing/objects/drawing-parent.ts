import type { RegisteredObject } from '../../base/object-registry'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { LockMarkKind } from '../../graphics/renderer-base'
import type { ViewPort } from '../../page/view-port'
import type { ContainerDocument } from '../../../word/blocks/container-owner'
import type { ColorContext } from '../format/colors'
import type { DrawingBounds } from './drawing-bounds'
import type { GraphicObjectBase } from './graphic-object-base'

/** What drawings stand on. `text` is the drawing in a paragraph that carries them. */
export type DrawingParentKind = 'sheet' | 'slide' | 'layout' | 'master' | 'notes' | 'notesMaster' | 'text'

/**
 * What a drawing asks of whatever it stands on: no drawing asks which editor runs. Members that are missing mean "nothing of
 * that kind".
 */
export interface DrawingParent extends RegisteredObject {
  readonly drawingParentKind: DrawingParentKind
  /** Counted from the document's start. */
  readonly page?: number
  /** From where the drawing is placed to the page: that of a turned frame whose text holds the drawing. */
  readonly drawingTransform?: Readonly<Matrix2D> | undefined
  /** Theme and colour mapping. Black and white hold without them. */
  readonly colorContext?: ColorContext | undefined

  /** Something of the drawing, or of what is in it, has to be calculated again. Told once until that was done. */
  onDrawingChanged(drawing: GraphicObjectBase): void

  /** The mark of a lock that the drawing shows. Missing: that of the drawing's own lock. */
  getShownLock?(drawing: GraphicObjectBase): LockMarkKind
  /** Hidden, or filtered out as the rows under it are. */
  isDrawingHidden?(drawing: GraphicObjectBase): boolean
  /** The drawing shows only there, as in a table cell. On the page, in mm. */
  getClipRect?(drawing: GraphicObjectBase): Readonly<DrawingBounds> | undefined

  // For the text inside of the drawing

  readonly viewPort?: ViewPort | undefined
  readonly document?: ContainerDocument | undefined

  // Only of drawings in text

  /** The size that the text gives the drawing, in mm. */
  readonly extent?: { readonly Width?: number | undefined; readonly Height?: number | undefined } | undefined
  /** By what a drawing that is too wide for its text is scaled. */
  readonly scaleFactor?: number
  /** Between the margins of the section. */
  readonly sectionWidth?: number | undefined
  /** The drawing got another size than the text gives it: the text takes it over. */
  onDrawingResized?(drawing: GraphicObjectBase): void
  /** From now on these sizes do not follow that of the page. */
  clearRelativeSize?(width: boolean, height: boolean): void
  readonly hasRelativeWidth?: boolean
  readonly hasRelativeHeight?: boolean
  /** Typing goes on in the text beside the drawing. */
  moveCursorBeside?(drawing: GraphicObjectBase): void
}

export function isDrawingParent(object: RegisteredObject): object is DrawingParent {
  return 'drawingParentKind' in object
}
