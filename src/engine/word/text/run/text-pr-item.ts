import type { RunPropsRequest } from '../props/run-props'

/** Added to a paragraph like text, it formats the selection, or what is typed next. */
export class CTextPrItem {
  readonly request: RunPropsRequest

  constructor(request: RunPropsRequest) {
    this.request = request
  }
}
