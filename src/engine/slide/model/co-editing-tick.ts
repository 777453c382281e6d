import type { CoEditingManager } from '../../common/base/co-editing/co-editing-manager'
import type { History } from '../../common/base/history/history'
import { platform } from '../../common/base/platform'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import type { CPresentation } from './presentation'

/** Connection to the other users of a presentation, implemented by the manager that is set with `useCoEditing`. */
export interface SharedSession extends Pick<CoEditingManager, 'isFastMode' | 'isSingleUser'> {
  /** Whether nobody may change anything at the moment. */
  readonly isGloballyLocked: boolean
  /** Whether somebody is waiting for a save. `save` resets it. */
  readonly isSaveForced: boolean
  /** Whether other users have made changes that are not applied here yet. */
  readonly hasOthersChanges: boolean
  readonly hasOwnLocks: boolean
  /** Applies the changes of other users, then sends the user's own changes. */
  save(): void
  applyOthersChanges(): void
  releaseOwnLocks(): void
  /** Sends the position of the cursor to the other users, if there is a cursor. */
  sendCursor(): void
}

/** Shortest time between two messages about the cursor, in ms. */
const leastCursorPause = 1000

/** Exchanges changes and cursor positions between users who edit a presentation at the same time. */
export class CoEditingTick {
  private readonly presentation: CPresentation
  private readonly history: Pick<History, 'currentState' | 'sentState'>
  private readonly session: SharedSession
  private isCursorDue = false
  /** State of the history and the edited text when the cursor was last checked. */
  private known: readonly (object | undefined)[] = []
  private lastNotice = -Infinity

  constructor(
    presentation: CPresentation,
    history: Pick<History, 'currentState' | 'sentState'>,
    session: SharedSession,
  ) {
    this.presentation = presentation
    this.history = history
    this.session = session
  }

  /** Exchanges changes and the position of the cursor, as far as it is time for them. Must be called regularly. */
  run(): void {
    const { presentation, session } = this
    if (session.isGloballyLocked) {
      if (session.isSaveForced) session.save()
      return
    }
    if (presentation.action.depth > 0 || !session.isFastMode() || session.isSingleUser()) return
    // No changes are applied during a drag, because the dragged drawing could move away.
    if (presentation.currentDrawings?.controller.isIdle !== false) this.exchangeChanges()
    this.tellCursor()
  }

  private get hasUnsentChanges(): boolean {
    return this.history.currentState !== this.history.sentState
  }

  private exchangeChanges(): void {
    const { session } = this
    if (this.hasUnsentChanges) session.save()
    else if (session.hasOthersChanges || session.hasOwnLocks) {
      session.applyOthersChanges()
      session.releaseOwnLocks()
    }
  }

  private tellCursor(): void {
    const { currentDrawings } = this.presentation
    const now = [this.history.currentState, currentDrawings && getTextTargetContent(currentDrawings.controller)]
    this.isCursorDue ||= now.some((object, index) => object !== this.known[index])
    this.known = now
    const time = platform.now()
    if (!this.isCursorDue || time - this.lastNotice <= leastCursorPause) return
    this.isCursorDue = false
    this.lastNotice = time
    // The position means nothing to users who don't have the text yet.
    if (!this.hasUnsentChanges) this.session.sendCursor()
  }
}
