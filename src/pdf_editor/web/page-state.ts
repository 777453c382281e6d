import { elementById } from './page-elements'
import { type TextKey, textOf } from './page-texts'

type PageState = 'opening' | 'reading' | 'editing' | 'failed'

/** Shows the elements that belong to a state, and hides the others. Elements list their states in `data-in`. */
export function showPageState(state: PageState): void {
  for (const element of document.querySelectorAll<HTMLElement>('[data-in]'))
    element.hidden = !element.dataset.in?.split(' ').includes(state)
}

/** Shows the reason why no document is open. */
export function showFailure(reason: TextKey): void {
  elementById('failureText', HTMLParagraphElement).textContent = textOf(reason)
  elementById('failure', HTMLDivElement).hidden = false
  showPageState('failed')
}
