/*
 * Sends what the user types in the find bar to the viewer's event bus as search requests, and
 * shows the match counts that come back. Typing starts a new search, while submitting the form or
 * tapping for the previous match repeats the search with the type 'again'. Two result events share
 * one handler, because both carry the counts.
 */
import { elementById, onTap } from './page-elements'
import { textOf } from './page-texts'
import { components } from './pdf-library'
import type { ViewerApp } from './viewer-app'

interface FindNews {
  state?: number
  matchesCount: { current: number; total: number }
}

/** Connects the find bar of the page to the search of the viewer. */
export function connectFindBar({ eventBus }: ViewerApp): void {
  const bar = elementById('findBar', HTMLFormElement)
  const input = elementById('findInput', HTMLInputElement)
  const count = elementById('findCount', HTMLOutputElement)

  // The options are spread last, so that `findPrevious: true` replaces the default of false.
  const find = (options: { type: '' | 'again'; findPrevious?: boolean }) =>
    eventBus.dispatch('find', {
      source: bar,
      query: input.value,
      caseSensitive: false,
      entireWord: false,
      highlightAll: true,
      matchDiacritics: false,
      findPrevious: false,
      ...options,
    })

  function showCount({ state, matchesCount: { current, total } }: FindNews): void {
    // Events without a state are sent while the search is running.
    if (state !== undefined) count.ariaBusy = String(state === components.FindState.PENDING)
    // Match 2 of 7 gives "2/7". With a total of 0, an empty input or any state but NOT_FOUND
    // clears the text.
    if (total > 0) count.value = `${current}/${total}`
    else count.value = state === components.FindState.NOT_FOUND && input.value !== '' ? textOf('noMatch') : ''
  }

  function close(): void {
    bar.hidden = true
    eventBus.dispatch('findbarclose', { source: bar })
  }

  eventBus.on('updatefindcontrolstate', showCount)
  eventBus.on('updatefindmatchescount', showCount)
  onTap('openFindBar', () => {
    bar.hidden = false
    // Selecting the old query lets the next typed character replace it.
    input.select()
  })
  onTap('closeFindBar', close)
  onTap('findPrevious', () => find({ type: 'again', findPrevious: true }))
  bar.addEventListener('submit', event => {
    // Without this, submitting the form would navigate away from the page.
    event.preventDefault()
    find({ type: 'again' })
  })
  // While a word is being composed with an input method, it isn't searched for.
  input.addEventListener('input', event => !(event as InputEvent).isComposing && find({ type: '' }))
  input.addEventListener('compositionend', () => find({ type: '' }))
  eventBus.on('annotationeditormodechanged', (event: { mode: number }) => event.mode !== 0 && close())
}
