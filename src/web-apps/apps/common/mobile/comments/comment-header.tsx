import type { ReactNode } from 'react'
import { AuthorSign } from '../collaboration/author-sign'
import { useServices } from '../services/services-context'
import './comments.css'

interface CommentHeaderProps {
  readonly name: string
  readonly color: string | undefined
  readonly initials: string
  readonly date?: string
  /** Buttons at its end. */
  readonly children?: ReactNode
}

const NO_COLOR = '#cfcfcf'

/** Who has written what follows. */
export function CommentHeader({ name, color, initials, date, children }: CommentHeaderProps) {
  const { device } = useServices()
  return (
    <div className="comment-header">
      {device.android && <AuthorSign color={color || NO_COLOR} initials={initials} />}
      <div className="comment-author">
        <strong>{name}</strong>
        {date !== undefined && <time>{date}</time>}
      </div>
      {children}
    </div>
  )
}
