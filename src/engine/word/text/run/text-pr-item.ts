import type { RunPropsRequest } from '../props/run-props'

/**
 * Formatting that can be added to a paragraph like text. It applies to the selection, or to the text that is typed
 * next.
 */
export class CTextPrItem {
  readonly request: RunPropsRequest

  constructor(request: RunPropsRequest) {
    this.request = request
  }
}
