import type { TextInputTarget } from './input-target'

/** Passes composed text to its target, which is told when the composition ends, even if it is no longer selected then. */
export class Composition {
  private target: TextInputTarget | undefined

  /** Passes a change of the text to the selected target. A composition in another one ends first. */
  replaceAroundCaret(selected: TextInputTarget, before: number, after: number, text: string, composing: number): void {
    if (composing > 0 && selected !== this.target) {
      // The first letter can create a text box, which receives the others.
      this.target?.endComposition()
      this.target = selected
    }
    selected.replaceAroundCaret(before, after, text, composing)
  }

  /** Ends the composition, or tells the selected target if no text is being composed. */
  end(selected: TextInputTarget): void {
    const { target = selected } = this
    this.target = undefined
    target.endComposition()
  }
}
