import { onResetEngine } from '../reset-engine'
import type { Change } from './change'

/** What models ask of the history of their editor; spreadsheets have one of their own. */
export interface ModelHistory {
  /** Records a change. Called before the target changes. */
  add(change: Change): void
}

/** The undo history of a text document or a presentation. */
export class History implements ModelHistory {
  add(_change: Change): void {}
}

/** The page's history: every recorded setter adds its changes here. */
export let history: ModelHistory = new History()

export function useHistory(next: ModelHistory): void {
  history = next
}

onResetEngine(() => useHistory(new History()))
