import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { bool, int32, nested, record } from '../../common/base/records/records'
import { CDrawingColor } from '../../common/drawing/format/colors'

/** A slide show that runs by itself. */
export class CKioskShow extends record({
  /** Idle time after which the show starts again, in ms. */
  restart: int32,
}) {}

/** A range of slides, by their numbers from 1. */
export class CSlideRange extends record({ start: int32, end: int32 }) {}

/** The slides in a show: all, a range, or a custom list, which can only come from a file. */
export class CShownSlides extends record({ showAll: bool, range: nested(CSlideRange), custShow: int32 }) {}

/** Settings of the slide show. */
export class CShowPr extends record({
  /** Whether the show runs in a window for one person. */
  browse: bool,
  kiosk: nested(CKioskShow),
  penClr: nested(CDrawingColor),
  /** Whether a speaker presents the slides. */
  present: bool,
  show: nested(CShownSlides),
  loop: bool,
  showAnimation: bool,
  showNarration: bool,
  useTimings: bool,
}) {
  /** Writes flags that say which fields follow, then the fields. `present` is always written. */
  override write(stream: MemoryStream): void {
    const start = stream.pos
    stream.skip(4)
    let flags = 0
    const put = <Value>(flag: number, value: Value | undefined, write?: (value: Value) => void): void => {
      if (value === undefined) return
      flags |= flag
      write?.(value)
    }
    const writeBool = (value: boolean): void => stream.writeBool(value)
    const writeNumber = (value: number): void => stream.writeInt32(value)
    const { kiosk, show } = this
    put(Flag.Browse, this.browse, writeBool)
    put(Flag.Kiosk, kiosk)
    put(Flag.Restart, kiosk?.restart, writeNumber)
    put(Flag.PenColor, this.penClr, color => color.write(stream))
    stream.writeBool(this.present ?? false)
    put(Flag.Show, show, ({ showAll }) => stream.writeBool(showAll ?? false))
    if (show && !show.showAll) {
      const { range, custShow } = show
      put(Flag.Range, range, ({ start: first = 0, end = 0 }) => {
        writeNumber(first)
        writeNumber(end)
      })
      if (!range) put(Flag.CustomShow, custShow, writeNumber)
    }
    put(Flag.Loop, this.loop, writeBool)
    put(Flag.Animation, this.showAnimation, writeBool)
    put(Flag.Narration, this.showNarration, writeBool)
    put(Flag.Timings, this.useTimings, writeBool)
    stream.writeInt32At(start, flags)
  }

  override read(stream: BinaryStreamReader): this {
    const flags = stream.readInt32()
    const get = <Value>(flag: number, read: () => Value): Value | undefined => (flags & flag ? read() : undefined)
    const readBool = (): boolean => stream.readBool()
    const readNumber = (): number => stream.readInt32()
    this.browse = get(Flag.Browse, readBool)
    this.kiosk = get(Flag.Kiosk, () => new CKioskShow({ restart: get(Flag.Restart, readNumber) }))
    this.penClr = get(Flag.PenColor, () => new CDrawingColor().read(stream))
    this.present = stream.readBool()
    this.show = get(Flag.Show, () => {
      const showAll = stream.readBool()
      const range = get(Flag.Range, () => new CSlideRange({ start: readNumber(), end: readNumber() }))
      return new CShownSlides({ showAll, range, custShow: get(Flag.CustomShow, readNumber) })
    })
    this.loop = get(Flag.Loop, readBool)
    this.showAnimation = get(Flag.Animation, readBool)
    this.showNarration = get(Flag.Narration, readBool)
    this.useTimings = get(Flag.Timings, readBool)
    return this
  }
}

const Flag = {
  Browse: 1,
  Kiosk: 2,
  Restart: 4,
  PenColor: 8,
  Show: 16,
  Range: 32,
  CustomShow: 64,
  Loop: 128,
  Animation: 256,
  Narration: 512,
  Timings: 1024,
} as const
