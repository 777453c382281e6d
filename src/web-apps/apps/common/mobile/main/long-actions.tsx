import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../../../../engine/common/base/constants/async-actions'
import { LongActionsStack } from '../services/long-actions-stack'
import { useServices } from '../services/services-context'

/** Id of the main controller's own long action. It differs from all ids of the engine's actions. */
export const LOADING_DOCUMENT = -1

interface LongAction {
  readonly kind: number
  readonly id: number
}

const textNames = new Map<number, string>([
  [LOADING_DOCUMENT, 'textLoadingDocument'],
  [c_oZylAsyncAction.Open, 'textLoadingDocument'],
  [c_oZylAsyncAction.Save, 'textSaving'],
  [c_oZylAsyncAction.Upload, 'textLoadingPicture'],
  [c_oZylAsyncAction.Compare, 'textComparing'],
])

/** The action with which every page begins. It ends when the document is open. */
const firstAction: LongAction = { kind: c_oZylAsyncActionType.BlockInteraction, id: LOADING_DOCUMENT }

/** Covers the document with a message while an action is running that must not be disturbed. */
export const LongActions = observer(function LongActions() {
  const { notifications, translation } = useServices()
  const [shown, setShown] = useState<LongAction | undefined>(firstAction)
  useEffect(() => {
    const stack = new LongActionsStack<LongAction>({ weakCompare: (entry, other) => entry.kind === other.kind })
    stack.push(firstAction)
    const showLast = () => setShown(stack.get({ kind: c_oZylAsyncActionType.BlockInteraction, id: 0 }))
    const begin = (kind: number, id: number) => {
      stack.push({ kind, id })
      showLast()
    }
    const end = (kind: number, id: number) => {
      stack.pop({ kind, id })
      showLast()
    }
    notifications.on({ 'preloader:beginAction': begin, 'preloader:endAction': end })
    return () => {
      notifications.off('preloader:beginAction', begin)
      notifications.off('preloader:endAction', end)
    }
  }, [notifications])
  if (!shown) return null
  return (
    <div className="long-action" role="status">
      <div className="spinner" />
      {translation.t(`Main.${textNames.get(shown.id) ?? 'textPleaseWait'}`)}
    </div>
  )
})
