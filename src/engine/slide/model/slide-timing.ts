import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { Kind } from '../../common/base/records/records'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { TrackDrawer } from '../../common/graphics/track-drawer'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../common/drawing/control/pointer-state'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'

/** The animations of a page. A value: whatever changes answers another one, which the page's recorded setter takes. */
export interface SlideTiming {
  /** Something moves, comes or goes. */
  readonly hasEffects: boolean
  /** The same for copies: `idMap` has them under the ids of what they were copied from. */
  copy(idMap: ReadonlyMap<string, GraphicObjectBase>): SlideTiming
  /** Without the effects of these drawings. Itself where there are none, undefined when nothing is left. */
  withoutDrawings(drawings: ReadonlySet<GraphicObjectBase>): SlideTiming | undefined
  /** What stands over the slide while it is edited: motion paths, then the numbers of the effects. */
  drawOverlay(renderer: RendererBase): void
  /** With handles, around the motion paths that are selected. */
  drawFrames?(drawer: TrackDrawer): void
  /** A press on that. False beside it. */
  pressOverlay?(controller: GraphicObjectsController, place: PressPlace): PointerAnswer
  write(stream: MemoryStream, numberOf: (drawing: GraphicObjectBase) => number): void
  isEqual(other: SlideTiming): boolean
}

/** Reads up to the end of the stream, or of the part that the caller reads within. Names drawings by numbers. */
export interface TimingForm {
  read(
    stream: BinaryStreamReader,
    drawingOf: (number: number) => GraphicObjectBase | undefined,
  ): SlideTiming | undefined
}

/** What reads files brings it. */
export let timingForm: TimingForm = { read: () => undefined }

export function registerTimingForm(form: TimingForm): void {
  timingForm = form
}

/** In the history, drawings have the numbers of their places in a list that stands in front. */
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
