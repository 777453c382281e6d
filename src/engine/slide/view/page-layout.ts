import { millimetresPerPixel } from '../../common/base/constants/units'

/** Where the small slides stand: at a side of the slide, or in a row below it. */
export const ThumbnailsPosition = { left: 'left', right: 'right', bottom: 'bottom' } as const
export type ThumbnailsPosition = (typeof ThumbnailsPosition)[keyof typeof ThumbnailsPosition]

/** What there is to share, in layout pixels. */
interface Place {
  readonly width: number
  readonly height: number
  readonly isLargeScreen: boolean
  readonly isRightToLeft: boolean
  /** The user writes into the notes. */
  readonly isInNotes: boolean
  /** A panel lies over the lower part, which is none of the height. */
  readonly isCovered: boolean
}

/** In mm; what has none is not shown. */
export interface Room {
  readonly position: ThumbnailsPosition
  /** The width of small slides at a side, the height of their row. */
  readonly thumbnails: number
  readonly notes: number
  readonly hasSlide: boolean
  readonly hasRulers: boolean
}

/** In layout pixels. Over a soft keyboard there is room for one thing only. */
const lowPlace = 300

/** Who has how much room, until the user says otherwise. */
export function shareRoom(place: Place): Room {
  const { width, height, isLargeScreen, isRightToLeft, isInNotes, isCovered } = place
  const side = isRightToLeft ? ThumbnailsPosition.right : ThumbnailsPosition.left
  const room = { position: side, hasSlide: true, hasRulers: false }
  if (height < lowPlace || (isCovered && isInNotes)) {
    const notes = isInNotes ? height * millimetresPerPixel : 0
    return { ...room, thumbnails: 0, notes, hasSlide: !isInNotes }
  }
  if (isLargeScreen) return { ...room, thumbnails: 45, notes: 25, hasRulers: true }
  if (height > width) return { ...room, position: ThumbnailsPosition.bottom, thumbnails: 22, notes: 25 }
  return { ...room, thumbnails: 32, notes: 0 }
}
