/*
 * Opens and closes the panel for the comments on the selection. Notifications change the state in
 * `mainPanels`, and the panel appears once that state asks for it and both the panel kit and the
 * lazily loaded view are ready. The position lives here, so it outlasts the view.
 */
import { observer } from 'mobx-react-lite'
import { useCallback, useEffect, useState } from 'react'
import { hasCollaboration } from '../collaboration/collaboration-rows'
import { useCoveredDocument } from '../main/covered-document'
import { useServices } from '../services/services-context'
import { useLater } from '../ui/later'
import { usePanelKit } from '../ui/kit-panel'
import { Panel } from '../ui/panels'

/**
 * The dynamic import keeps the view out of the initial load.
 */
const loadView = async () => (await import('./current-comments-view')).CurrentCommentsView

const SHEET_CLASS = 'view-comment-sheet'

/** Panel with the comments on the selection. */
export const ViewCommentsController = observer(function ViewCommentsController() {
  const { notifications, mainPanels, stores } = useServices()
  // The position is kept when the user closes the panel by tapping beside it.
  const [position, setPosition] = useState(0)
  const hide = useCallback(() => mainPanels.closeOptions('comments'), [mainPanels])
  // Unlike `hide`, this also goes back to the first comment. It serves the `closeviewcomment`
  // notification and the swipe handle.
  const close = useCallback(() => {
    hide()
    setPosition(0)
  }, [hide])
  // `off` gets the same function objects as `on`, so a changed `close` replaces its listener
  // instead of adding a second one.
  useEffect(() => {
    const open = () => mainPanels.openOptions('comments')
    notifications.on('viewcomment', open)
    notifications.on('closeviewcomment', close)
    return () => {
      notifications.off('viewcomment', open)
      notifications.off('closeviewcomment', close)
    }
  }, [notifications, mainPanels, close])
  const isWanted = mainPanels.isOpen('comments')
  const isEmpty = stores.storeComments.showComments.length === 0
  // Closes the panel when its last comment is removed.
  useEffect(() => {
    if (isWanted && isEmpty) hide()
  }, [isWanted, isEmpty, hide])
  const canOpen = usePanelKit(isWanted, hide)
  const View = useLater(loadView, isWanted, hide)
  // Until the view has loaded the panel stays closed instead of opening empty.
  const isOpen = isWanted && canOpen && View !== undefined
  useCoveredDocument(isOpen, SHEET_CLASS)
  return (
    <Panel
      isOpen={isOpen}
      onClose={hide}
      phoneKind="drawer"
      phoneClass={SHEET_CLASS}
      tabletId="view-comment-popover"
      target={hasCollaboration(stores) ? '#btn-coauth' : '#btn-settings'}
    >
      {View && <View position={position} setPosition={setPosition} close={close} />}
    </Panel>
  )
})
