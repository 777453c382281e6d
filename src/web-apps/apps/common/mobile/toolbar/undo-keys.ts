import { useEffect, useEffectEvent } from 'react'
import { undoStepOf } from '../../../../../engine/common/input/command-keys'
import { isTextField } from '../ui/panel-focus'

/**
 * Receives the keys for undo and redo that neither the document nor a text field gets, because a button has the focus,
 * such as "Replace" in the search bar.
 */
export function useUndoKeys(run: (step: 'undo' | 'redo') => void): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const step = event.defaultPrevented ? undefined : undoStepOf(event)
    if (!step || isTextField(event.target)) return
    // The web view would undo what was typed last, in a field that has lost the focus.
    event.preventDefault()
    run(step)
  })
  useEffect(() => {
    const listening = new AbortController()
    document.addEventListener('keydown', event => press(event), { signal: listening.signal })
    return () => listening.abort()
  }, [])
}
