import type { GraphicObjectBase } from './graphic-object-base'

/** The type of a media record, which is also that of the drawing's record in files. */
const MediaKind = { Sound: 7, Film: 8 } as const

/** In layout pixels of the window. */
interface PlayerFrame {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
}

/** A box on the screen that can say of itself what the host's player needs. */
interface PlayerRect {
  toExport(): PlayerFrame
}

/** What the host's media player gets. */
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

/** How the sound or film of a drawing is played. */
export class CMediaPlayback {
  readonly drawing: GraphicObjectBase
  fullScreen = false
  mute = false
  volume = loudest
  /** In ms. */
  startTime = 0

  constructor(drawing: GraphicObjectBase) {
    this.drawing = drawing
  }

  get isVideo(): boolean {
    return this.drawing.props.nonVisual.nvPr.media?.type === MediaKind.Film
  }

  /** Undefined for drawings that have nothing to play. `theme` is the kind of the screens' colours. */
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
