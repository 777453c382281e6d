import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { Kind } from '../../common/base/records/records'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { TrackDrawer } from '../../common/graphics/track-drawer'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../common/drawing/control/gestures/pointer-state'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'

/** The animations of a page. Immutable: changes return a new object, which is set with `pageFields.timing`. */
export interface SlideTiming {
  /** Whether there are any effects. */
  readonly hasEffects: boolean
  /** Returns the same animations for copied drawings. `idMap` contains the copies by the IDs of their originals. */
  copy(idMap: ReadonlyMap<string, GraphicObjectBase>): SlideTiming
  /**
   * Returns the animations without the effects of the given drawings. This is the same object if there are no such
   * effects, and undefined if no effects are left.
   */
  withoutDrawings(drawings: ReadonlySet<GraphicObjectBase>): SlideTiming | undefined
  /** Draws what is shown on top of the slide during editing: motion paths, then the numbers of effects. */
  drawOverlay(renderer: RendererBase): void
  /** Draws frames with handles around the selected motion paths. */
  drawFrames?(drawer: TrackDrawer): void
  /** Handles a press on the overlay. Returns false if it hits nothing there. */
  pressOverlay?(controller: GraphicObjectsController, place: PressPlace): PointerAnswer
  write(stream: MemoryStream, numberOf: (drawing: GraphicObjectBase) => number): void
  isEqual(other: SlideTiming): boolean
}

/**
 * Reads animations up to the end of the stream, or of the part that the caller is reading. The data refers to drawings
 * by number.
 */
export interface TimingForm {
  read(
    stream: BinaryStreamReader,
    drawingOf: (number: number) => GraphicObjectBase | undefined,
  ): SlideTiming | undefined
}

/** Set by the code that reads files. */
export let timingForm: TimingForm = { read: () => undefined }

export function registerTimingForm(form: TimingForm): void {
  timingForm = form
}

/**
 * Stores animations in the history. They follow a list of their drawings and refer to them by their position there,
 * from 1.
 */
class TimingKind extends Kind<SlideTiming> {
  write(stream: MemoryStream, timing: SlideTiming): void {
    const drawings: GraphicObjectBase[] = []
    const body = new MemoryStream()
    timing.write(body, drawing => {
      const known = drawings.indexOf(drawing)
      return known < 0 ? drawings.push(drawing) : known + 1
    })
    objectRegistry.writeReferences(stream, drawings)
    const bytes = body.getData()
    stream.writeInt32(bytes.length)
    stream.writeBytes(bytes)
  }

  read(stream: BinaryStreamReader): SlideTiming | undefined {
    const drawings: unknown[] = []
    for (let count = stream.available(stream.readUInt32()); count > 0; count--)
      drawings.push(objectRegistry.readReference(stream))
    return stream.readWithin(stream.readUInt32(), () =>
      timingForm.read(stream, number => {
        const drawing = drawings[number - 1]
        return drawing instanceof GraphicObjectBase ? drawing : undefined
      }),
    )
  }

  override isSame(a: SlideTiming, b: SlideTiming): boolean {
    return a.isEqual(b)
  }
}

export const slideTiming: Kind<SlideTiming> = new TimingKind()
