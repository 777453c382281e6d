import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { CSignatureLine } from '../format/signature-line'
import type { GraphicObjectsController } from './controller'
import type { DrawingPointer, PointerAnswer } from './pointer-state'

/** A press on a drawing. x and y are mm on the page. */
export interface PressPlace {
  readonly pointer: DrawingPointer
  readonly x: number
  readonly y: number
  readonly page: number
}

/** What is selected inside of the chart that is active. */
interface ChartSelection {
  /** The text that is edited: that of a title. */
  getText(chart: GraphicObjectBase): CBlockContainer | undefined
  /** The title that is selected becomes a text of its own, and is edited. Undefined when none is. */
  editText(chart: GraphicObjectBase): CBlockContainer | undefined
  clear(chart: GraphicObjectBase, keepsText: boolean): void
  /** Removes the part that is selected; false when none is. Inside of a step. */
  removeSelected(chart: GraphicObjectBase): boolean
  getState(chart: GraphicObjectBase): unknown
  setState(chart: GraphicObjectBase, state: unknown): void
}

/** What other folders add to selecting drawings. Where one is missing, nothing special happens. */
interface DrawingHooks {
  readonly charts: ChartSelection
  /** The handles of what is edited at the moment: a wrap polygon, a crop, the points of an outline. False beside them. */
  pressEdited(controller: GraphicObjectsController, place: PressPlace): PointerAnswer
  /** Goes before all else: links while reading, forms, placeholders that a press fills. Undefined: go on. */
  checkPress(
    controller: GraphicObjectsController,
    drawing: GraphicObjectBase,
    place: PressPlace,
    isOnText: boolean,
  ): PointerAnswer | undefined
  /** A part of a chart, which was selected before. Undefined: the press is one on the whole. */
  pressChart(
    controller: GraphicObjectsController,
    chart: GraphicObjectBase,
    place: PressPlace,
  ): PointerAnswer | undefined

  /** Cropping is over; without `applies`, the picture stays as it was. */
  finishCrop(controller: GraphicObjectsController, applies: boolean): void
  /** Cropping goes on where a restored selection had come to. */
  resumeCrop(controller: GraphicObjectsController, picture: GraphicObjectBase): void

  // With the second tap or a double click; false: it means nothing there

  openChart(chart: GraphicObjectBase): boolean
  openObject(object: GraphicObjectBase): boolean
  openSignature(line: Readonly<CSignatureLine>, width: number, height: number): boolean
  openShape(shape: GraphicObjectBase): boolean
}

export let drawingHooks: Partial<DrawingHooks> = {}

/** Adds to what others have registered. */
export function registerDrawingHooks(hooks: Partial<DrawingHooks>): void {
  drawingHooks = { ...drawingHooks, ...hooks }
}
