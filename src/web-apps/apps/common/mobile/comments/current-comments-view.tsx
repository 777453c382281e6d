/*
 * Shows one of the comments on the selection, with a button for replying and, if there are
 * several, buttons for stepping through them. The parent owns the position, while the comments
 * come from the store and can change at any time, so the position is checked against the list on
 * each render. On phones a handle on top turns vertical drags into a taller sheet or a closed one.
 */
import { observer } from 'mobx-react-lite'
import { useRef, type TouchEvent } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'
import { IconButton, TextButton } from '../ui/buttons'
import { CommentItem } from './comment-item'
import { commentRights } from './comment-rights'

interface CurrentCommentsProps {
  /** Index of the visible comment in `showComments`. */
  readonly position: number
  readonly setPosition: (position: number) => void
  /**
   * Called when the handle has been dragged down far enough.
   */
  readonly close: () => void
}

/** Shows the comments on the selection, one at a time. */
export const CurrentCommentsView = observer(function CurrentCommentsView(props: CurrentCommentsProps) {
  const { position, setPosition, close } = props
  const services = useServices()
  const { stores, device, translation } = services
  const { storeComments } = stores
  const { showComments } = storeComments
  // Also the modulus for stepping round. With 3 comments, back from 0 gives (0 + 3 - 1) % 3 = 2;
  // without the added length, `%` would give -1.
  const { length } = showComments
  // The list can shrink while the position stays: position 2 in a list of 2 falls back to the
  // first comment. The buttons step from this index, not from the stale position.
  const index = position < length ? position : 0
  const comment = showComments[index]
  if (!comment) return null
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  const { showsAddReply, mayAddReply } = commentRights(services)
  return (
    <div className="current-comments">
      {device.isPhone && <SwipeHandle close={close} />}
      <div className="page-content page-current-comment">
        <CommentItem comment={comment} />
      </div>
      <footer className="comment-toolbar">
        {showsAddReply && (
          <TextButton
            text={text('textAddReply')}
            isDisabled={!mayAddReply}
            onClick={() => storeComments.openAddReply(true, comment)}
          />
        )}
        {length > 1 && (
          <span className="comment-steps">
            <IconButton
              icon="back"
              label={text('textPreviousComment')}
              onClick={() => setPosition((index + length - 1) % length)}
            />
            <IconButton
              icon="onward"
              label={text('textNextComment')}
              onClick={() => setPosition((index + 1) % length)}
            />
          </span>
        )}
      </footer>
    </div>
  )
})

/** Distance that the sheet must be dragged down to close it, in layout pixels. */
const CLOSING_DISTANCE = 80

/** Handle with which the user drags the sheet up, down again or off the screen. */
function SwipeHandle({ close }: Pick<CurrentCommentsProps, 'close'>) {
  // Refs keep the drag between touch events without rendering again.
  const start = useRef(0)
  const distance = useRef(0)
  const move = ({ touches, currentTarget }: TouchEvent<HTMLElement>) => {
    // Positive when dragging down. From 300 to 385 gives 85, enough to close; from 300 to 250
    // gives -50, which makes the sheet high.
    distance.current = (touches[0]?.clientY ?? start.current) - start.current
    // The sheet is an ancestor outside this component, so its classes are switched directly on the
    // element. Each move sets both, so dragging back cancels the closing.
    const sheet = currentTarget.closest('.sheet-modal')
    sheet?.classList.toggle('is-high', distance.current < 0)
    sheet?.classList.toggle('is-leaving', distance.current >= CLOSING_DISTANCE)
  }
  const end = () => {
    if (distance.current >= CLOSING_DISTANCE) close()
    // A touch without a move leaves the distance as it is, so without this reset a mere tap could
    // close the sheet again.
    distance.current = 0
  }
  return (
    <div
      className="swipe-container"
      onTouchStart={({ touches }) => (start.current = touches[0]?.clientY ?? 0)}
      onTouchMove={move}
      onTouchEnd={end}
    >
      <Icon name="swipe" />
    </div>
  )
}
