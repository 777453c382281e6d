import { makeAutoObservable } from 'mobx'
import type { RevisionChange } from '../../../../../engine/word/editor/revision-change'

export class ReviewStore {
  /** How recorded changes are shown: "markup", "simple", "final" or "original". */
  displayMode = 'markup'
  /** Whether the text is shown as if all its changes had been accepted or rejected. Then nobody can write in it. */
  isPreview = false
  /** Changes at the cursor. The first one is the one that the user reviews. */
  dataChanges: readonly RevisionChange[] = []

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  changeDisplayMode(mode: string, isPreview = false): void {
    this.displayMode = mode
    this.isPreview = isPreview
  }

  changeArrReview(changes: readonly RevisionChange[]): void {
    this.dataChanges = changes
  }
}
