import type { CPresentation } from '../model/presentation'

/** Pane below the notes that shows and edits the effects of the current slide. */
export interface AnimationPane {
  /** Called when the current slide, the selection on it or the size of the pane has changed. */
  update(): void
  /** Handles a key while the pane has the focus. Returns whether the key was used. */
  keyDown?(event: KeyboardEvent): boolean
  close(): void
}

/** Creates the pane in an element that already has its size. */
type CreateAnimationPane = (presentation: CPresentation, parent: HTMLElement) => AnimationPane

let createPane: CreateAnimationPane | undefined

/** Sets the function that creates the pane. Until then, the pane stays empty. */
export function registerAnimationPane(create: CreateAnimationPane): void {
  createPane = create
}

export function createAnimationPane(presentation: CPresentation, parent: HTMLElement): AnimationPane | undefined {
  return createPane?.(presentation, parent)
}

/** Height of the animation pane when it is first opened, in mm. */
const firstAnimationHeight = 45
/** Smallest movement of a splitter that has an effect, in mm. */
const leastMovement = 1
/** Height that the animation pane must exceed when it is dragged, in mm. */
const leastHeight = 1

/** Heights of the notes and of the effects below them, in mm. A closed pane has the height 0. */
export class BottomPanes {
  notes: number
  animation = 0
  /** Height of the animation pane that the user has set, in mm. */
  private lastAnimation = firstAnimationHeight

  constructor(notes: number) {
    this.notes = notes
  }

  get height(): number {
    return this.notes + this.animation
  }

  /** Opens or closes the animation pane. Returns false if nothing has changed. */
  showAnimation(isShown: boolean): boolean {
    if (isShown === this.animation > 0) return false
    this.animation = isShown ? this.lastAnimation : 0
    return true
  }

  /**
   * Changes the height of the animation pane, in mm. Returns false if the change or the new height is too small. A
   * growing pane moves the notes up, and a shrinking one leaves its space to them.
   */
  moveAnimationSplitter(height: number): boolean {
    if (!(Math.abs(height - this.animation) > leastMovement) || height <= leastHeight) return false
    this.notes += Math.max(this.animation - height, 0)
    this.animation = this.lastAnimation = height
    return true
  }
}
