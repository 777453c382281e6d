import { millimetresPerPixel } from '../../common/base/constants/units'

/** Position of the thumbnails: at a side of the slide, or in a row below it. */
export const ThumbnailsPosition = { left: 'left', right: 'right', bottom: 'bottom' } as const
export type ThumbnailsPosition = (typeof ThumbnailsPosition)[keyof typeof ThumbnailsPosition]

/** Space for the panels, in layout pixels, and the conditions for its division. */
interface Place {
  readonly width: number
  readonly height: number
  readonly isLargeScreen: boolean
  readonly isRightToLeft: boolean
  /** Whether the user is editing the notes. */
  readonly isInNotes: boolean
  /** Whether a panel covers the lower part of the page. The covered part isn't included in `height`. */
  readonly isCovered: boolean
}

/** Sizes of the panels, in mm. A panel with the size 0 isn't shown. */
export interface Room {
  readonly position: ThumbnailsPosition
  /** Width of the thumbnails at a side, or height of their row. */
  readonly thumbnails: number
  readonly notes: number
  readonly hasSlide: boolean
  readonly hasRulers: boolean
}

/**
 * Heights in layout pixels below which only one panel is shown, as above a soft keyboard. A turned phone is already low
 * without its keyboard, and must then still show several.
 */
const lowPlace = { usual: 300, turnedPhone: 200 }
/** Width in layout pixels that turned and unfolded phones exceed. Upright ones are narrower. */
const widePlace = 500
/**
 * Ratio of height to width above which a slide on an upright phone keeps its full width, although notes and thumbnails
 * are below it. Above a soft keyboard, the place is lower.
 */
const highPlace = 1.3

/** Returns the sizes that panels have until the user changes them. */
export function shareRoom(place: Place): Room {
  const { width, height, isLargeScreen, isRightToLeft, isInNotes, isCovered } = place
  const side = isRightToLeft ? ThumbnailsPosition.right : ThumbnailsPosition.left
  const room = { position: side, hasSlide: true, hasRulers: false }
  const isWidePhone = !isLargeScreen && width > widePlace
  if (height < (isWidePhone ? lowPlace.turnedPhone : lowPlace.usual) || (isCovered && isInNotes)) {
    const notes = isInNotes ? height * millimetresPerPixel : 0
    return { ...room, thumbnails: 0, notes, hasSlide: !isInNotes }
  }
  if (isLargeScreen) return { ...room, thumbnails: 45, notes: 25, hasRulers: true }
  if (height > width * (isWidePhone ? 1 : highPlace))
    return { ...room, position: ThumbnailsPosition.bottom, thumbnails: 22, notes: 25 }
  // The room above the keyboard of an upright phone is too narrow for thumbnails beside the slide.
  return { ...room, thumbnails: isWidePhone ? 32 : 0, notes: isInNotes ? 25 : 0 }
}
