import type { Point } from '../../common/graphics/matrix-2d'
import type { InkStroke, ShowStep } from './reporter/reporter-messages'

/**
 * The other window of a show with one window for the slides and one for the speaker.
 * Its methods are called when something has happened in this window.
 */
export interface ShowPartner {
  /**
   * Whether the other window controls the show.
   * This window then only reports input, and its slides don't advance by time.
   */
  readonly leads: boolean
  keyPressed?(code: number): void
  /**
   * Called after a click that isn't a swipe and hits nothing with an action, such as a link. Only called while the
   * other window controls the show.
   */
  clicked?(): void
  /** Called when something on a slide is pressed, which this window handles itself. `point` is in mm. */
  pressed(point: Point, slide: number): void
  stepped?(step: ShowStep, slide: number): void
  /**
   * Called when the speaker's pointer has moved. `position` is in fractions of the slide size from its top left corner.
   * It is undefined when the pointer has left the slide.
   */
  pointed?(position: Point | undefined): void
  drawn?(slide: number, stroke: Pick<InkStroke, 'points'>): void
  erased?(slide: number, index: number): void
  resized(): void
  /** Called when the show has ended in this window. */
  ended(): void
}
