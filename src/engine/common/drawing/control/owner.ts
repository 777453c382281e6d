import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { EventRegistry } from '../../editor/event-registry'
import type { Point } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import type { PagePoint, ViewPort } from '../../page/view-port'
import type { ColorContext } from '../format/colors'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { zyl_CImgProperty } from './commands/interface-records'
import type { PointerAnswer, PressPlace } from './gestures/pointer-state'

/** Type of change to the position of drawings. */
export type Placement = 'move' | 'resize' | 'turn'

/**
 * Called when a lock request has ended. `immediate` is true if no request was necessary, so nothing can have changed in
 * the meantime.
 */
export type LockAnswer = (granted: boolean, immediate: boolean) => void

/**
 * Container of drawings, such as a sheet, a slide or a text document. The controller accesses its surroundings only
 * through this interface.
 */
export interface DrawingOwner {
  /** Returns the drawings from back to front, either of one page or of all pages. */
  getDrawings(page?: number): readonly GraphicObjectBase[]
  /**
   * Returns the drawings that a press at this place can hit, and possibly others of the page. If missing, all drawings
   * are checked.
   */
  getDrawingsNear?(point: PagePoint): readonly GraphicObjectBase[]
  /** Page that is most visible. Undefined if there is only one page. */
  readonly shownPage?: number
  /** Whether drawings can be moved to other pages, and connectors be attached there. If missing, they can. */
  readonly drawingsLeavePages?: boolean
  /** Size of a page or slide, in mm. Undefined for sheets. */
  readonly size?: { readonly width: number; readonly height: number } | undefined
  /**
   * Returns the size of the page that a drawing can't be moved out of, in mm. If missing, drawings can be moved to the
   * right and down without limit.
   */
  getPageSize?(drawing: GraphicObjectBase): { readonly width: number; readonly height: number } | undefined
  /** Right edge of the first column in mm, on sheets whose columns run from right to left. */
  readonly rightEdge?: number | undefined
  /** Returns the nearest grid point, or undefined while snapping is off. If missing, there is no grid. */
  snapToGrid?(point: Point): Point | undefined
  /** Distance between the grid lines to which drawings snap, in mm. */
  readonly gridSpacing?: number | undefined
  /**
   * Converts the position of a slide's guide from mm to the unit of the rulers. If missing, positions are shown in mm.
   */
  guideValue?(position: number, isHorizontal: boolean): number
  /** Theme and colour map for the colours of drawings. */
  readonly colorContext?: ColorContext | undefined
  /** Whether shapes contain text in the form of text documents. */
  readonly isWordDocument?: boolean

  /** Whether whole drawings can have links. Only on slides. */
  readonly hasDrawingLinks?: boolean
  /** Whether no links can be added at present. */
  readonly refusesLinks?: boolean

  /** Whether outlines can't get additional points or bent lines. */
  readonly keepsPoints?: boolean

  /**
   * Whether a group is a single object, which is only removed, copied and reordered as a whole. If missing, members of
   * all groups are separate drawings.
   */
  isUnit?(group: GraphicObjectBase): boolean

  // Handling of presses. If a function is missing, the press has no special effect.

  /** Handles a press on the handles of an edited object, such as a wrap polygon. Returns false if none is hit. */
  pressEdited?(place: PressPlace): PointerAnswer
  /**
   * Opens a drawing after a second tap or a double click, for example an embedded object. Returns false if there is
   * nothing to open.
   */
  openDrawing?(drawing: GraphicObjectBase): boolean

  // Permissions.

  readonly canEdit: boolean
  /** Whether the user can only read or fill in forms. */
  readonly isRestricted?: boolean
  protectsText?(drawings: readonly GraphicObjectBase[]): boolean
  /** Whether the drawings are protected. For an empty list, whether no drawings can be added. */
  protectsObjects?(drawings: readonly GraphicObjectBase[]): boolean
  /** Whether another user is changing the whole document. Commands are dropped during this time. */
  readonly isLocked?: boolean
  /** Whether several users can type at once. Their changes are merged, so typing requests no lock. */
  readonly typesTogether?: boolean
  /**
   * Requests a lock for the drawings, possibly over the network, and calls `then` with the result. Returns whether the
   * lock was granted immediately. If missing, drawings are never locked.
   */
  requestLock?(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean

  // Changes.

  /** Runs `step` as one undo step. If it throws, its changes are reverted. */
  runStep(description: number, step: () => void): void
  /** Adds a new drawing in front of all others, or at `position`. Part of a running undo step. */
  insertDrawing(drawing: GraphicObjectBase, page: number, position?: number): void
  /** Removes a drawing and returns its previous position in the stacking order. Part of a running undo step. */
  removeDrawing(drawing: GraphicObjectBase): number
  /** Removes slicers, which belong to the workbook. Only on sheets. Part of a running undo step. */
  removeSlicers?(slicers: readonly GraphicObjectBase[]): void
  /**
   * Called inside the undo step that ends a drag or sets a size, with top-level drawings only. Sheets update the
   * anchors, and text documents the sizes and positions.
   */
  placed?(drawings: readonly GraphicObjectBase[], placement: Placement): void
  /** Applies the wrapping, distances and positions that are set in `changes`. Part of a running undo step. */
  applyTextPlacement?(drawings: readonly GraphicObjectBase[], changes: zyl_CImgProperty): void
  /** Recalculates and redraws everything that has changed. */
  recalculate(): void
  /** Called after each command, when everything is up to date. */
  commandDone?(): void

  /** Selects the whole text that contains the drawings. If missing, `selectAll` selects drawings instead. */
  selectDocument?(): void

  // Notifications.

  readonly events?: Pick<EventRegistry, 'raise'> | undefined
  /** Called when the selection or the appearance of the selected objects has changed. */
  selectionChanged(): void
  readonly view?: DrawingView | undefined
  /** Scrolls to the cursor of an edited text if a soft keyboard can hide it. */
  scrollToCursor?(text: CBlockContainer): void
}

/** View that displays the drawings. */
export interface DrawingView {
  readonly viewPort: ViewPort
  /** Draws on the overlay above the pages. */
  readonly drawer: TrackDrawer
  /**
   * Requests that the overlay is cleared in the next frame. The view then calls drawOverlay() for each visible page.
   */
  redrawOverlay(): void
  /** Converts a point to the coordinates of another page. The result can be outside that page. */
  toPage(point: PagePoint, page: number): Point
  /**
   * Shows the lines that a dragged drawing snaps to, in mm on the page. They are removed by the next redrawOverlay().
   */
  showSnapLines?(page: number, x: number | undefined, y: number | undefined): void
  /**
   * Returns the press by which a tap on a handle hits the drawing below it. If missing, this is the tap itself. Also
   * updates the hit distances.
   */
  tapBelowHandle?(tap: PressPlace): PressPlace
  /** Called with every movement of dragged drawings, so that the view can scroll when the pointer reaches its edge. */
  scrollAtEdge?(point: PagePoint): void
}
