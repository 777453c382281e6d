import type { CPresentation } from '../model/presentation'

/** Shows and edits the effects of the current slide, below the notes. */
export interface AnimationPane {
  /** The slide, what is selected on it or the size of the pane is another one. */
  update(): void
  /** Only while the pane has the focus. True when the key was taken. */
  keyDown?(event: KeyboardEvent): boolean
  close(): void
}

/** Fills an element, which has its size already. */
type CreateAnimationPane = (presentation: CPresentation, place: HTMLElement) => AnimationPane

let createPane: CreateAnimationPane | undefined

/** From now on there is something to show in the pane. */
export function registerAnimationPane(create: CreateAnimationPane): void {
  createPane = create
}

export function createAnimationPane(presentation: CPresentation, place: HTMLElement): AnimationPane | undefined {
  return createPane?.(presentation, place)
}

// In mm

const firstAnimationHeight = 45
/** A splitter that moved by less was not meant to. */
const leastWay = 1

/** How high the notes and the effects below them are, in mm; 0 while they are closed. */
export class BottomPanes {
  notes: number
  animation = 0
  /** As the user has set it. */
  private lastAnimation = firstAnimationHeight

  constructor(notes: number) {
    this.notes = notes
  }

  get height(): number {
    return this.notes + this.animation
  }

  /** False when it is so already. */
  showAnimation(isShown: boolean): boolean {
    if (isShown === this.animation > 0) return false
    this.animation = isShown ? this.lastAnimation : 0
    return true
  }

  /** A pane that grows pushes the notes up, one that shrinks gives its room to them. */
  moveAnimationSplitter(height: number): boolean {
    if (!(Math.abs(height - this.animation) > leastWay) || height <= leastWay) return false
    this.notes += Math.max(this.animation - height, 0)
    this.animation = this.lastAnimation = height
    return true
  }
}
