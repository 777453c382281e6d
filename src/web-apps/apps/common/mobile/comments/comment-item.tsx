/*
 * Renders a comment from its record: a header with buttons, the shortened quote, the text, and
 * then the replies in a similar form. Whether a button appears depends on the rights from
 * `commentRights`, which are the same for all comments, and mostly also on the flags of the single
 * comment or reply. The buttons act through `comment-actions` and `comment-menus`, and the item
 * itself holds no state.
 */
import { observer } from 'mobx-react-lite'
import type { SyntheticEvent } from 'react'
import { useServices } from '../services/services-context'
import type { CommentRecord } from '../stores/comments-store'
import { IconButton } from '../ui/buttons'
import { resolveComment } from './comment-actions'
import { CommentHeader } from './comment-header'
import { openCommentMenu, openReplyMenu } from './comment-menus'
import { commentRights } from './comment-rights'
import { CommentTextWithLinks } from './comment-text-with-links'

/** Largest length of a quote, in UTF-16 units. */
const LONGEST_QUOTE = 100

/**
 * A quote of 100 units stays whole; one of 101 becomes its first 100 units and three dots, so 103
 * in all.
 */
export function cutQuote(quote: string): string {
  return quote.length > LONGEST_QUOTE ? `${quote.slice(0, LONGEST_QUOTE)}...` : quote
}

/**
 * Used on a span around the menu buttons. `AllCommentsPage` handles clicks on the whole item, and
 * without this, opening a menu would also select and show the comment there. The button's own
 * handler still runs, as the click reaches the span only after the button.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation()

/** A comment with its replies, and with buttons for the available actions. */
export const CommentItem = observer(function CommentItem({ comment }: { readonly comment: CommentRecord }) {
  const services = useServices()
  const text = (name: string) => services.translation.t(`Common.Collaboration.${name}`)
  // The comment's menu doesn't depend on `editable`, because it offers a reply to comments of
  // other users too.
  const { mayChangeComments, mayChangeReplies } = commentRights(services)
  const { parsedName, userColor, userInitials, time, resolved, editable, quote, replies } = comment
  return (
    <>
      <CommentHeader name={parsedName} color={userColor} initials={userInitials} time={time}>
        {mayChangeComments && editable && (
          <IconButton
            icon={resolved ? 'comment-resolved' : 'comment-resolve'}
            label={text(resolved ? 'textReopen' : 'textResolve')}
            onClick={() => resolveComment(services, comment)}
          />
        )}
        {mayChangeComments && (
          <span onClick={stop}>
            <IconButton
              icon="more"
              label={text('textCommentMenu')}
              onClick={() => void openCommentMenu(services, comment)}
            />
          </span>
        )}
      </CommentHeader>
      {quote !== '' && <blockquote className="comment-quote">{cutQuote(quote)}</blockquote>}
      <CommentTextWithLinks text={comment.comment} />
      {replies.map(reply => (
        <div key={reply.ind} className="comment-reply">
          <CommentHeader
            name={reply.parsedName}
            color={reply.userColor}
            initials={reply.userInitials}
            time={reply.time}
          >
            {mayChangeReplies && reply.editable && (
              <span onClick={stop}>
                <IconButton
                  icon="more"
                  label={text('textReplyMenu')}
                  onClick={() => void openReplyMenu(services, comment, reply)}
                />
              </span>
            )}
          </CommentHeader>
          <CommentTextWithLinks text={reply.reply} />
        </div>
      ))}
    </>
  )
})
