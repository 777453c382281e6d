import { makeAutoObservable } from 'mobx'
import type { RevisionChange } from '../../../../../engine/word/editor/revision-change'

export class ReviewStore {
  /** How recorded changes are shown: "markup", "simple", "final" or "original". */
  displayMode = 'markup'
  /** Whether the document has changes that the display mode hides. Then nobody can write in the text. */
  hidesChanges = false
  /** Changes at the cursor. The first one is the one that the user reviews. */
  dataChanges: readonly RevisionChange[] = []

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  changeDisplayMode(mode: string, hidesChanges = false): void {
    this.displayMode = mode
    this.hidesChanges = hidesChanges
  }

  changeArrReview(changes: readonly RevisionChange[]): void {
    this.dataChanges = changes
  }

  /** Whether the text is shown as if all changes had been accepted or rejected. */
  get isPreview(): boolean {
    return this.displayMode === 'final' || this.displayMode === 'original'
  }
}
