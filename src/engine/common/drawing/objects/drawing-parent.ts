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

/** What drawings stand on. `text` is the drawing in a paragraph that carries them. */
type DrawingParentKind = 'sheet' | 'slide' | 'layout' | 'master' | 'notes' | 'notesMaster' | 'text' | 'pdfPage'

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
  getClipRect?(drawing: GraphicObjectBase): Bounds | undefined

  /** Missing, or undefined: the line of the drawing says all. */
  getOwnLine?(drawing: GraphicObjectBase): OwnLine | undefined

  /** What drawings are filled with that take the fill of what they stand on. */
  readonly backgroundFill?: Readonly<CFillSpec> | undefined
  /** The drawing holds a form, which fills it. */
  readonly holdsForm?: boolean
  /** The text of the drawing has the cursor. */
  isTextTarget?(drawing: GraphicObjectBase): boolean

  // Of slides, layouts, masters and notes: their placeholders take what they do not say themselves from another page

  /** That page: the layout of a slide, the master of a layout. */
  readonly placeholderSource?: DrawingParent | undefined
  /** The drawing there that a placeholder of that type and index belongs to. */
  findPlaceholder?(placeholder: Readonly<CPlaceholder>, isSingleBody: boolean): GraphicObjectBase | undefined
  /** No other placeholder for text stands beside this one. */
  isSingleBody?(drawing: GraphicObjectBase): boolean
  /** How text looks in placeholders of that type, or in other shapes. Sheets have it for all their shapes. */
  getTextStyle?(type: PlaceholderType | undefined): Readonly<CTextListStyle> | undefined

  // For the text inside of the drawing

  readonly viewPort?: ViewPort | undefined
  readonly document?: ContainerDocument | undefined
  /** The text that the drawing stands in. */
  readonly outerContainer?: CBlockContainer | undefined
  /** The run of that text which holds the drawing. */
  readonly run?: CTextRun | undefined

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
