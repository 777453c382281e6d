import { type ContentControlTrack, TrackState } from './content-control-track'

interface TrackListOptions {
  /** The frames on the overlay are others now. */
  draw(tracks: readonly ContentControlTrack[]): void
}

/** The frames of the content controls that are edited or under the pointer. They are gathered anew for each look. */
export class ControlTrackList {
  private readonly options: TrackListOptions
  private shown: readonly ContentControlTrack[] = []
  private gathered: ContentControlTrack[] = []
  private hovered: ContentControlTrack | undefined = undefined
  /** The tracks are gathered from the innermost control outwards already. */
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
    // A control that is edited has its frame.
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
