/*
 * Draws the line above a comment or reply: the author's sign on Android only, the name, the time
 * if there is one, and the buttons given as children.
 */
import type { ReactNode } from 'react'
import { AuthorSign } from '../collaboration/author-sign'
import { useServices } from '../services/services-context'
import { formatCommentDate } from './comment-times'
import './comments.css'

interface CommentHeaderProps {
  readonly name: string
  readonly color: string | undefined
  readonly initials: string
  readonly time?: number | undefined
  /** Buttons at the end of the header. */
  readonly children?: ReactNode
}

/**
 * Used for an empty colour too, not just for a missing one, because the header chooses it with
 * `||`.
 */
const NO_COLOR = '#cfcfcf'

/** Shows the author and the time of a comment or reply. */
export function CommentHeader({ name, color, initials, time, children }: CommentHeaderProps) {
  const { device, stores } = useServices()
  return (
    <div className="comment-header">
      {device.android && <AuthorSign color={color || NO_COLOR} initials={initials} />}
      <div className="comment-author">
        <strong>{name}</strong>
        {time !== undefined && <time>{formatCommentDate(new Date(time), stores.storeAppOptions.lang)}</time>}
      </div>
      {children}
    </div>
  )
}
