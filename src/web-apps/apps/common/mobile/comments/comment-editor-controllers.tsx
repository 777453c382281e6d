/*
 * Connects the flags in the comments store to the writing screens. A notification or a menu sets a
 * flag, the controller then gets the screens from `useLater` and passes them the flag as `isOpen`,
 * and closing a screen resets it. Nothing is rendered until the screens exist.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../services/services-context'
import { useLater } from '../ui/later'

const loadScreens = () => import('./comment-editor-screens')

/** Opens the screens for writing comments and replies. */
export function CommentEditorControllers() {
  return (
    <>
      <AddCommentController />
      <EditCommentController />
    </>
  )
}

const AddCommentController = observer(function AddCommentController() {
  const { notifications, stores } = useServices()
  const { storeComments: store } = stores
  useEffect(() => {
    const open = () => {
      notifications.trigger('contextMenu:close')
      store.openAddComment(true)
    }
    notifications.on('addcomment', open)
    // `off` gets the same function as `on`, so that handlers don't pile up when the effect runs
    // again.
    return () => notifications.off('addcomment', open)
  }, [notifications, store])
  const close = () => store.openAddComment(false)
  const screens = useLater(loadScreens, store.isOpenAddComment, close)
  return screens && <screens.AddCommentView isOpen={store.isOpenAddComment} onClose={close} />
})

const EditCommentController = observer(function EditCommentController() {
  const { storeComments: store } = useServices().stores
  const { isOpenEditComment, isOpenAddReply, isOpenEditReply } = store
  // One handler serves all three screens, so it resets all three flags instead of finding out
  // which one is set.
  const close = () => {
    store.openEditComment(false)
    store.openAddReply(false)
    store.openEditReply(false)
  }
  const screens = useLater(loadScreens, isOpenEditComment || isOpenAddReply || isOpenEditReply, close)
  if (!screens) return null
  return (
    <>
      <screens.EditCommentView isOpen={isOpenEditComment} onClose={close} />
      <screens.AddReplyView isOpen={isOpenAddReply} onClose={close} />
      <screens.EditReplyView isOpen={isOpenEditReply} onClose={close} />
    </>
  )
})
