import { onResetEngine } from './reset-engine'
import { UserInfoParser } from './user-info-parser'

/** The properties of a comment that decide whether it is shown. */
interface ShownComment {
  /** The author's name as it is stored, including the group. */
  readonly userName?: string | undefined
  readonly solved?: boolean | undefined
}

/** Decides which comments are shown in texts, cells, slides and pages, by the user's settings and permissions. */
class CommentDisplay {
  isOn = true
  showsSolved = false

  admits({ userName = '', solved = false }: ShownComment): boolean {
    return this.isOn && (!solved || this.showsSolved) && UserInfoParser.canViewComment(userName)
  }
}

/** The page's settings for showing comments. After a change the caller must repaint the document. */
export const commentDisplay = new CommentDisplay()

onResetEngine(() => Object.assign(commentDisplay, new CommentDisplay()))
