import type { Point } from '../../common/graphics/matrix-2d'
import type { InkStroke, ShowStep } from './reporter/reporter-messages'

/** The other window of a show that runs in two: one with the slides, and one for the speaker. It hears what was done in this one. */
export interface ShowPartner {
  /** The other one decides where the show goes. This one only tells what was pressed, and its slides have no time. */
  readonly leads: boolean
  keyPressed?(code: number): void
  /** Neither a swipe nor a link. */
  clicked?(): void
  /** Something on the slide, which has done its work here. In mm. */
  pressed(place: Point, slide: number): void
  stepped?(step: ShowStep, slide: number): void
  /** Parts of the slide from its corner; undefined when the pointer has gone. */
  pointed?(place: Point | undefined): void
  drawn?(slide: number, stroke: Pick<InkStroke, 'points'>): void
  erased?(slide: number, index: number): void
  resized(): void
  /** The show has ended here. */
  ended(): void
}
