import { type ContentControlTrack, TrackState } from './content-control-track'

interface TrackListOptions {
  /** Called when the frames have changed and must be drawn again. */
  draw(tracks: readonly ContentControlTrack[]): void
}

/** Frames of the content controls that are edited or under the pointer. They are collected again for each update. */
export class ControlTrackList {
  private readonly options: TrackListOptions
  private shown: readonly ContentControlTrack[] = []
  private gathered: ContentControlTrack[] = []
  private hovered: ContentControlTrack | undefined = undefined
  /**
   * Whether the tracks stay in the order in which they are added. Otherwise `endCollection` reverses their order.
   * Applies only to the next update.
   */
  keepsOrder = false

  constructor(options: TrackListOptions) {
    this.options = options
  }

  get tracks(): readonly ContentControlTrack[] {
    return this.shown
  }

  add(track: ContentControlTrack): void {
    if (track.state === TrackState.Hover) this.hovered = track
    else this.gathered.push(track)
  }

  endCollection(): void {
    const { gathered, hovered } = this
    const isOf = (track: ContentControlTrack) => (other: ContentControlTrack) => other.control.id === track.control.id
    // A control that is edited already has a frame.
    if (hovered && !gathered.some(isOf(hovered))) gathered.push(hovered)
    if (!this.keepsOrder) gathered.reverse()
    const isSame = gathered.length === this.shown.length && gathered.every((track, i) => track.isEqual(this.shown[i]!))
    if (!isSame) {
      this.shown = gathered
      this.options.draw(gathered)
    }
    this.gathered = []
    this.hovered = undefined
    this.keepsOrder = false
  }
}
