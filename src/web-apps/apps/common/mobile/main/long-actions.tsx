import { useEffect, useState } from 'react'
import { observer } from 'mobx-react-lite'
import { LongActionsStack } from '../services/long-actions-stack'
import { useServices } from './services-context'

/** How an action shows: as a line of text, or over the whole page, which then takes no touch. */
export const AsyncActionKind = { Information: 0, BlockInteraction: 1 } as const

export const AsyncAction = { LoadingDocument: -1, Open: 0, Save: 1, Print: 2 } as const

interface LongAction {
  readonly kind: number
  readonly id: number
}

const textNames = new Map<number, string>([
  [AsyncAction.LoadingDocument, 'textLoadingDocument'],
  [AsyncAction.Open, 'textLoadingDocument'],
  [AsyncAction.Save, 'textSaving'],
])

/** Shows what takes long, as long as it takes. */
export const LongActions = observer(function LongActions({ section }: { readonly section: string }) {
  const { notifications, translation } = useServices()
  const [shown, setShown] = useState<LongAction>()
  useEffect(() => {
    const stack = new LongActionsStack<LongAction>({ weakCompare: (entry, wanted) => entry.kind === wanted.kind })
    const showLast = () => setShown(stack.get({ kind: AsyncActionKind.BlockInteraction, id: 0 }))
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
      <div className="preloader" />
      {translation.t(`${section}.${textNames.get(shown.id) ?? 'textPleaseWait'}`)}
    </div>
  )
})
