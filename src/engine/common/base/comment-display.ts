import { onResetEngine } from './reset-engine'
import { UserInfoParser } from './user-info-parser'

/** What decides whether a comment is shown. */
interface ShownComment {
  /** Of the author, as it is stored. */
  readonly userName?: string | undefined
  readonly solved?: boolean | undefined
}

/** Which comments the user wants to see, and may see, wherever they are marked: in text, on cells, on slides and pages. */
class CommentDisplay {
  isOn = true
  showsSolved = false

  admits({ userName = '', solved = false }: ShownComment): boolean {
    return this.isOn && (!solved || this.showsSolved) && UserInfoParser.canViewComment(userName)
  }
}

/** Whoever changes it draws the document anew. */
export const commentDisplay = new CommentDisplay()

onResetEngine(() => Object.assign(commentDisplay, new CommentDisplay()))
