import type { GraphicObjectBase } from './graphic-object-base'

/** Types of media records. In files, the record of the drawing has the same type. */
const MediaKind = { Sound: 7, Film: 8 } as const

/** Frame in layout pixels of the window. */
interface PlayerFrame {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
}

/** Box on the screen that can be converted to the form that the host's player needs. */
interface PlayerRect {
  toExport(): PlayerFrame
}

/** Request to the host's media player. */
export interface PlayRequest {
  readonly DrawingId: string
  readonly FullScreen: boolean
  readonly Mute: boolean
  readonly IsVideo: boolean
  readonly Volume: number
  readonly StartTime: number
  readonly EndTime: null
  readonly FrameRect: PlayerFrame
  readonly ControlRect: PlayerFrame
  readonly Rotation: number
  readonly FlipH: boolean
  readonly FlipV: boolean
  readonly IsSelected: boolean
  readonly MediaFile: string
  readonly From: 0
  readonly Theme: string
}

const loudest = 100

/** Settings for playing the sound or video of a drawing. */
export class CMediaPlayback {
  readonly drawing: GraphicObjectBase
  fullScreen = false
  mute = false
  volume = loudest
  /** Time in the file at which playback begins, in ms. */
  startTime = 0

  constructor(drawing: GraphicObjectBase) {
    this.drawing = drawing
  }

  get isVideo(): boolean {
    return this.drawing.props.nonVisual.nvPr.media?.type === MediaKind.Film
  }

  /**
   * Returns the request for the host's player, or undefined if the drawing has nothing to play. `theme` is the colour
   * scheme of the user interface.
   */
  getPlayRequest(frame: PlayerRect, controls: PlayerRect, theme: string): PlayRequest | undefined {
    const { drawing } = this
    const file = drawing.props.nonVisual.nvPr.media?.fileName
    if (!file || drawing.deleted) return undefined
    return {
      DrawingId: drawing.id,
      FullScreen: this.fullScreen,
      Mute: this.mute,
      IsVideo: this.isVideo,
      Volume: this.volume,
      StartTime: this.startTime,
      EndTime: null,
      FrameRect: frame.toExport(),
      ControlRect: controls.toExport(),
      Rotation: drawing.rot,
      FlipH: drawing.flipH,
      FlipV: drawing.flipV,
      IsSelected: drawing.selected,
      MediaFile: file,
      From: 0,
      Theme: theme,
    }
  }
}
