/*
 * Lets the user write a comment or a reply, new or existing. Four views each choose a header, a
 * starting text and an action, and hand them to `WritingScreen`, which wraps `WritingPage` in a
 * popup. The typed text lives in the page until "Done" passes it to the action, and "Done" closes
 * the screen only if that returns true. The comment and reply being worked on come from the
 * comments store, so they must be set there when a screen opens.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import { useServices } from '../services/services-context'
import type { CommentRecord, ReplyRecord } from '../stores/comments-store'
import { TextButton } from '../ui/buttons'
import { usePanelTitleId } from '../ui/kit-panel'
import { Popup } from '../ui/panels'
import { addComment, addReply, editComment, editReply } from './comment-actions'
import { CommentHeader } from './comment-header'

interface ScreenProps {
  readonly isOpen: boolean
  readonly onClose: () => void
}

export function AddCommentView(props: ScreenProps) {
  const services = useServices()
  return (
    <WritingScreen {...props} name="add-comment" header={<OwnHeader />} onDone={text => addComment(services, text)} />
  )
}

export const EditCommentView = observer(function EditCommentView(props: ScreenProps) {
  const services = useServices()
  const comment = useStaying(services.stores.storeComments.currentComment)
  // Until a first comment has been chosen there is nothing to show, not even a closed popup.
  if (!comment) return null
  return (
    <WritingScreen
      {...props}
      name="edit-comment"
      header={<AuthorHeader written={comment} />}
      text={comment.comment}
      onDone={text => editComment(services, comment, text)}
    />
  )
})

export const AddReplyView = observer(function AddReplyView(props: ScreenProps) {
  const services = useServices()
  const comment = useStaying(services.stores.storeComments.currentComment)
  if (!comment) return null
  return (
    <WritingScreen
      {...props}
      name="add-reply"
      header={<OwnHeader />}
      onDone={text => addReply(services, comment, text)}
    />
  )
})

export const EditReplyView = observer(function EditReplyView(props: ScreenProps) {
  const services = useServices()
  const { currentComment, currentReply } = services.stores.storeComments
  const comment = useStaying(currentComment)
  const reply = useStaying(currentReply)
  // Both are needed: the engine is sent the whole comment, in which the reply is found by its
  // `ind`.
  if (!comment || !reply) return null
  return (
    <WritingScreen
      {...props}
      name="edit-reply"
      header={<AuthorHeader written={reply} />}
      text={reply.reply}
      onDone={text => editReply(services, comment, reply, text)}
    />
  )
})

/** Returns the last value that wasn't null, because a screen still shows it while it closes. */
function useStaying<Value>(value: Value | null): Value | null {
  const [last, setLast] = useState(value)
  // Setting the state while rendering makes React render this component again at once. Without the
  // comparison with `last`, this would never end.
  if (value !== null && value !== last) setLast(value)
  return value ?? last
}

interface WritingScreenProps extends ScreenProps {
  readonly name: 'add-comment' | 'edit-comment' | 'add-reply' | 'edit-reply'
  readonly header: ReactNode
  /** Text of an existing comment or reply. Undefined for a new one. */
  readonly text?: string
  /** Called with the new text. If it returns false, the screen stays open and keeps the text. */
  readonly onDone: (text: string) => boolean
}

const titles = {
  'add-comment': 'textAddComment',
  'edit-comment': 'textEditComment',
  'add-reply': 'textAddReply',
  'edit-reply': 'textEditReply',
} as const

function WritingScreen({ name, isOpen, onClose, ...content }: WritingScreenProps) {
  // The content of a closing screen still exists for a moment. If the user opens the screen again, the new key replaces
  // this content, so that the earlier text is gone.
  const [last, setLast] = useState({ isOpen, openings: 0 })
  // Counts the openings. The state changes only if `isOpen` did, because a change on each render
  // would loop. From a closed start, opening gives 1, closing keeps 1 so that the content stays as
  // it is, and opening again gives 2 and thereby a fresh page.
  if (last.isOpen !== isOpen) setLast({ isOpen, openings: last.openings + (isOpen ? 1 : 0) })
  return (
    <Popup isOpen={isOpen} onClose={onClose} className={`comment-editor ${name}-popup`} liesOverPanels>
      <WritingPage key={last.openings} name={name} onClose={onClose} {...content} />
    </Popup>
  )
}

function WritingPage({ name, onClose, header, text: before = '', onDone }: Omit<WritingScreenProps, 'isOpen'>) {
  const { translation } = useServices()
  // `before` is only the initial value. If the comment changes in the store meanwhile, that
  // doesn't overwrite what the user has typed; only a new key starts over.
  const [typed, setTyped] = useState(before)
  const field = useRef<HTMLTextAreaElement>(null)
  const titleId = usePanelTitleId()
  // The empty dependency list focuses the field once per mounted page, so that later renders don't
  // take the focus back from a button.
  useEffect(() => field.current?.focus(), [])
  const text = (key: string) => translation.t(`Common.Collaboration.${key}`)
  const title = text(titles[name])
  // Adding and editing share their ids: "edit-comment" gives `comment-cancel`, `comment-done` and
  // `comment-text`, while "add-reply" gives `reply-cancel` and so on.
  const id = name.endsWith('comment') ? 'comment' : 'reply'
  return (
    <div className="comment-writing">
      <header className="panel-bar">
        <div className="bar-start">
          <TextButton id={`${id}-cancel`} text={text('textCancel')} onClick={onClose} />
        </div>
        <h1 id={titleId}>{title}</h1>
        <div className="bar-end">
          <TextButton
            id={`${id}-done`}
            text={text('textDone')}
            isDisabled={typed === ''}
            onClick={() => onDone(typed) && onClose()}
          />
        </div>
      </header>
      {header}
      <textarea
        ref={field}
        id={`${id}-text`}
        aria-label={title}
        placeholder={title}
        dir="auto"
        value={typed}
        onChange={event => setTyped(event.target.value)}
      />
    </div>
  )
}

const OwnHeader = observer(function OwnHeader() {
  const { stores } = useServices()
  const { users, storeAppOptions } = stores
  const { currentUser } = users
  // As long as the users store has no current user, the name comes from the application options.
  // Either way it is parsed first, and the initials are made from the parsed name.
  const name = UserInfoParser.getParsedName(currentUser?.zyl_getUserName() ?? storeAppOptions.user.name)
  return <CommentHeader name={name} color={currentUser?.zyl_getColor()} initials={users.getInitials(name)} />
})

function AuthorHeader({ written }: { readonly written: CommentRecord | ReplyRecord }) {
  const { parsedName, userColor, userInitials, time } = written
  return <CommentHeader name={parsedName} color={userColor} initials={userInitials} time={time} />
}
