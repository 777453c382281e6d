import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { ContainerDocument } from '../../../word/blocks/container-owner'
import type { Bounds } from '../../../word/text/layout/layout-records'
import type { CTextRun } from '../../../word/text/run/text-run'
import type { CTextListStyle } from '../../../word/text/styles/text-list-style'
import type { RegisteredObject } from '../../base/object-registry'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { LockMarkKind } from '../../graphics/renderer-base'
import type { OwnLine } from '../../graphics/shape-painter'
import type { ViewPort } from '../../page/view-port'
import type { PlaceholderType } from '../../base/constants/drawing-codes'
import type { ColorContext } from '../format/colors'
import type { CFillSpec } from '../format/fills'
import type { CPlaceholder } from '../format/non-visual-properties'
import type { GraphicObjectBase } from './graphic-object-base'

/** Kind of object that contains drawings. For `text` it is the drawing in a paragraph that holds them. */
type DrawingParentKind = 'sheet' | 'slide' | 'layout' | 'master' | 'notes' | 'notesMaster' | 'text' | 'pdfPage'

/** Kind of object that contains a text: a placeholder of the given type, a table, or any other shape. */
export type TextHolder = PlaceholderType | 'table' | 'shape'

/**
 * Interface between a drawing and the page, sheet or paragraph that contains it, so that drawings work the same in all
 * editors. Optional members that are missing mean that there is nothing of that kind.
 */
export interface DrawingParent extends RegisteredObject {
  readonly drawingParentKind: DrawingParentKind
  /** Index of the page, counted from the start of the document. */
  readonly page?: number
  /** Maps the position of the drawing to the page, if the drawing is inside the text of a rotated frame. */
  readonly drawingTransform?: Readonly<Matrix2D> | undefined
  /** Theme and colour mapping. Without them, black and white are used. */
  readonly colorContext?: ColorContext | undefined

  /** Called when something in the drawing has to be recalculated. Usually not called again until that has been done. */
  onDrawingChanged(drawing: GraphicObjectBase): void

  /** Returns the kind of lock that the drawing shows. Without this method, the drawing's own lock is shown. */
  getShownLock?(drawing: GraphicObjectBase): LockMarkKind
  /** Whether the drawing is hidden, also because the rows under it are filtered out. */
  isDrawingHidden?(drawing: GraphicObjectBase): boolean
  /** Returns the area outside which the drawing is clipped, for example a table cell. In mm on the page. */
  getClipRect?(drawing: GraphicObjectBase): Bounds | undefined

  /**
   * Returns additional line settings for drawings that belong to something else, such as an annotation. Undefined if
   * the drawing has only its own line.
   */
  getOwnLine?(drawing: GraphicObjectBase): OwnLine | undefined

  /** Fill for drawings that use the background fill of the page. */
  readonly backgroundFill?: Readonly<CFillSpec> | undefined
  /** Size of the slide, in mm. */
  readonly size?: { readonly width: number; readonly height: number }
  /** Whether the drawing contains a form that fills it. */
  readonly holdsForm?: boolean
  /** Whether the cursor is in the text of the drawing. */
  isTextTarget?(drawing: GraphicObjectBase): boolean

  // Only for slides, layouts, masters and notes, whose placeholders inherit missing properties from another page

  /** Page from which placeholders inherit: the layout of a slide, or the master of a layout. */
  readonly placeholderSource?: DrawingParent | undefined
  /**
   * Returns the drawing on this page from which a placeholder of the given type and index inherits, or undefined if
   * there is none.
   */
  findPlaceholder?(placeholder: Readonly<CPlaceholder>, isSingleBody: boolean): GraphicObjectBase | undefined
  /** Whether the drawing is the only placeholder for text on the page. */
  isSingleBody?(drawing: GraphicObjectBase): boolean
  /** Returns the style of text in a kind of drawing. Sheets use one style for all drawings. */
  getTextStyle?(holder: TextHolder): Readonly<CTextListStyle> | undefined

  // For the text inside the drawing

  readonly viewPort?: ViewPort | undefined
  readonly document?: ContainerDocument | undefined
  /** Text that contains the drawing. */
  readonly outerContainer?: CBlockContainer | undefined
  /** Run that contains the drawing in that text. */
  readonly run?: CTextRun | undefined

  // Only for drawings in text

  /** Size that the text gives the drawing, in mm. */
  readonly extent?: { readonly Width?: number | undefined; readonly Height?: number | undefined } | undefined
  /** Factor by which a drawing that is too wide for its text is scaled. */
  readonly scaleFactor?: number
  /** Width between the margins of the section, in mm. */
  readonly sectionWidth?: number | undefined
  /** Called when the size of the drawing has changed, so that the text takes it over. */
  onDrawingResized?(drawing: GraphicObjectBase): void
  /** Makes the width or the height, or both, independent of the page size. */
  clearRelativeSize?(width: boolean, height: boolean): void
  readonly hasRelativeWidth?: boolean
  readonly hasRelativeHeight?: boolean
  /** Moves the cursor into the text beside the drawing. */
  moveCursorBeside?(drawing: GraphicObjectBase): void
}

export function isDrawingParent(object: RegisteredObject): object is DrawingParent {
  return 'drawingParentKind' in object
}
