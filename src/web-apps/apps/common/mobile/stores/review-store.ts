import { makeAutoObservable } from 'mobx'
import type { RevisionChange } from '../../../../../engine/word/editor/revision-change'

export class ReviewStore {
  /** How the tracked changes of the document are shown: see `displayModes`. */
  displayMode = 'markup'
  /** There are changes that are not shown as such: nobody can write in the text that is shown. */
  hidesChanges = false
  /** Those at the cursor; the first is the one that is reviewed. */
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

  /** The text is shown as if all changes had been accepted or rejected. */
  get isPreview(): boolean {
    return this.displayMode === 'final' || this.displayMode === 'original'
  }
}
