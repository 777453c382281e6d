import { type ContentControlTrack, TrackState } from './content-control-track'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The control whose buttons the screens show is not edited any more. */
    zyl_onHideContentControlsActions: []
  }
}

interface TrackListOptions {
  /** The frames on the overlay are others now. */
  draw(tracks: readonly ContentControlTrack[]): void
  hideActions(): void
}

/** The frames of the content controls that are edited or under the pointer. They are gathered anew for each look. */
export class ControlTrackList {
  private readonly options: TrackListOptions
  private shown: readonly ContentControlTrack[] = []
  private gathered: ContentControlTrack[] = []
  private hovered: ContentControlTrack | undefined = undefined
  /** The one whose buttons the screens show. */
  withActions: ContentControlTrack | undefined = undefined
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
    const { gathered, hovered, withActions } = this
    const isOf = (track: ContentControlTrack) => (other: ContentControlTrack) => other.control.id === track.control.id
    if (withActions && !gathered.some(isOf(withActions))) this.options.hideActions()
    // A control that is edited has its frame.
    if (hovered && !gathered.some(isOf(hovered))) gathered.push(hovered)
    if (!this.keepsOrder) gathered.reverse()
    const isSame = gathered.length === this.shown.length && gathered.every((track, i) => track.isEqual(this.shown[i]!))
    if (!isSame) {
      this.shown = gathered
      this.options.draw(gathered)
    }
    this.gathered = []
    this.withActions = this.hovered = undefined
    this.keepsOrder = false
  }
}
