import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { EventRegistry } from '../../editor/event-registry'
import type { Point } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import type { PagePoint, ViewPort } from '../../page/view-port'
import type { ColorContext } from '../format/colors'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { zyl_CImgProperty } from './interface-records'
import type { PointerAnswer, PressPlace } from './pointer-state'

/** How the place of drawings has changed. */
export type Placement = 'move' | 'resize' | 'turn'

/** Told once the drawings are locked, or not. `immediate`: nobody had to be asked, and nothing has changed meanwhile. */
export type LockAnswer = (granted: boolean, immediate: boolean) => void

/** What holds drawings and shows them: a sheet, a slide, a word document. The controller asks nobody else. */
export interface DrawingOwner {
  /** From back to front; where there are pages, those of one page or of all. */
  getDrawings(page?: number): readonly GraphicObjectBase[]
  /** Those of a page that a press there can mean, and perhaps others. Missing: any of them. */
  getDrawingsNear?(place: PagePoint): readonly GraphicObjectBase[]
  /** Only where there are several pages: the one that is seen most. */
  readonly shownPage?: number
  /** False: nothing on a page is tied to anything on another one. */
  readonly drawingsLeavePages?: boolean
  /** Those that stand in the text of a shape. */
  getDrawingsInText?(shape: GraphicObjectBase): readonly GraphicObjectBase[]
  /** Of a page or a slide, in mm. Sheets have none. */
  readonly size?: { readonly width: number; readonly height: number } | undefined
  /** Only of sheets whose columns go to the left: where the first one begins, in mm. The others begin at 0. */
  readonly rightEdge?: number | undefined
  /** Only of slides with a grid to which drawings keep; undefined while that is off. */
  snapToGrid?(point: Point): Point | undefined
  /** Between the lines of that grid, in mm. */
  readonly gridSpacing?: number | undefined
  /** Where a guide of a slide is in the unit of the rulers; missing: in mm. */
  guideValue?(position: number, isHorizontal: boolean): number
  /** Theme and colour map. */
  readonly colorContext?: ColorContext | undefined
  /** Shapes hold text as word documents have it. */
  readonly isWordDocument?: boolean

  /** Only of slides: whole drawings can lead somewhere. */
  readonly hasDrawingLinks?: boolean
  /** At the moment nothing may become a link. */
  readonly refusesLinks?: boolean

  /** Outlines keep the points that they have, and their lines are not bent. */
  readonly keepsPoints?: boolean

  // Presses. Without these, nothing special happens

  /** On the handles of what is edited at the moment, such as a wrap polygon. False beside them. */
  pressEdited?(place: PressPlace): PointerAnswer
  /** Goes before selecting: links while reading, placeholders that a press fills. Undefined: go on. */
  checkPress?(drawing: GraphicObjectBase, place: PressPlace, isOnText: boolean): PointerAnswer | undefined
  /** The second tap or a double click, as on an embedded object. False: it means nothing there. */
  openDrawing?(drawing: GraphicObjectBase): boolean

  // Rights

  readonly canEdit: boolean
  /** The user reads, or fills in forms, and nothing else. */
  readonly isRestricted?: boolean
  protectsText?(drawings: readonly GraphicObjectBase[]): boolean
  /** Without any drawings: whether none may come. */
  protectsObjects?(drawings: readonly GraphicObjectBase[]): boolean
  /** Somebody else changes the whole document at the moment: commands are dropped. */
  readonly isLocked?: boolean
  /** Several users type at once, and their changes are merged: typing asks for no lock. */
  readonly typesTogether?: boolean
  /** Asks whether the drawings are free, perhaps over the network. Answers what is known at once. Missing: they are. */
  requestLock?(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean

  // Changes

  /** One undo step. What fails in it is taken back. */
  runStep(description: number, step: () => void): void
  /** Puts a new drawing in front of all others, or at `position`. Part of a step. */
  insertDrawing(drawing: GraphicObjectBase, page: number, position?: number): void
  /** Part of a step. Answers where the drawing stood. */
  removeDrawing(drawing: GraphicObjectBase): number
  /** Only of sheets, where they belong to the workbook. Part of a step. */
  removeSlicers?(slicers: readonly GraphicObjectBase[]): void
  /**
   * Called inside of the step that ends a drag or sets a size, with the drawings that stand on the page themselves: sheets bring
   * the anchors up to date, documents the extents and positions.
   */
  placed?(drawings: readonly GraphicObjectBase[], placement: Placement): void
  /** How drawings stand in their text, where the record sets that: wrapping, distances, positions. Part of a step. */
  applyTextPlacement?(drawings: readonly GraphicObjectBase[], wanted: zyl_CImgProperty): void
  /** Brings everything up to date that has changed, and shows it. */
  recalculate(): void
  /** Called after each command, once all is up to date. */
  commandDone?(): void

  /** Selects the whole text that the drawings stand in. Missing: they stand in none. */
  selectDocument?(): void

  // News

  readonly events?: Pick<EventRegistry, 'raise'> | undefined
  /** Another drawing, text or child is selected, or looks different. */
  selectionChanged(): void
  readonly view?: DrawingView | undefined
  /** The cursor of an edited text comes into sight, where a soft keyboard can hide it. */
  scrollToCursor?(text: CBlockContainer): void
}

/** Where drawings are shown. */
export interface DrawingView {
  readonly viewPort: ViewPort
  /** For what stands above the pages. */
  readonly drawer: TrackDrawer
  /** In the next frame the view clears the overlay and calls `drawOverlay` for each page that it shows. */
  redrawOverlay(): void
  /** Where a point is as seen from another page, beyond its edges. */
  toPage(point: PagePoint, page: number): Point
  /** Lines to which a dragged drawing keeps, until the next `redrawOverlay`. In mm on the page. */
  showSnapLines?(page: number, x: number | undefined, y: number | undefined): void
  /** A drag has come to the edge: what lies behind comes into sight. */
  scrollAtEdge?(point: PagePoint): void
}
