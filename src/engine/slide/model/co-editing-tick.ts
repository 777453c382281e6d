import type { CoEditingManager } from '../../common/base/co-editing/co-editing-manager'
import type { History } from '../../common/base/history/history'
import { platform } from '../../common/base/platform'
import { getTextTargetContent } from '../../common/drawing/control/text-target'
import type { CPresentation } from './presentation'

/** What connects a presentation with its other users: the manager that takes the place of `coEditing` then. */
export interface SharedSession extends Pick<CoEditingManager, 'isFastMode' | 'isSingleUser'> {
  /** While true, nobody may change anything. */
  readonly isGloballyLocked: boolean
  /** Somebody waits for a save; it ends that. */
  readonly isSaveForced: boolean
  /** Others have changed something that is not applied here yet. */
  readonly hasOthersChanges: boolean
  readonly hasOwnLocks: boolean
  /** Sends the own changes, and applies those of others before. */
  save(): void
  applyOthersChanges(): void
  releaseOwnLocks(): void
  /** Tells the others where the cursor stands, if there is one. */
  sendCursor(): void
}

/** In ms, between two notices of where the cursor stands. */
const leastCursorPause = 1000

/** Keeps several users of a presentation up to date while they see each other type. */
export class CoEditingTick {
  private readonly presentation: CPresentation
  private readonly history: Pick<History, 'currentState' | 'sentState'>
  private readonly session: SharedSession
  private isCursorDue = false
  /** What was changed last when the cursor was looked at, and in which text it stood. */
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

  /** To be called every now and then. */
  run(): void {
    const { presentation, session } = this
    if (session.isGloballyLocked) {
      if (session.isSaveForced) session.save()
      return
    }
    if (presentation.action.depth > 0 || !session.isFastMode() || session.isSingleUser()) return
    // Nobody's drawing moves away while it is dragged.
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
    // Its place means nothing to those who don't have the text yet.
    if (!this.hasUnsentChanges) this.session.sendCursor()
  }
}
