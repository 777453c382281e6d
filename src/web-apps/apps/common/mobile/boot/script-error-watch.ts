/** Reports what goes wrong in a page's scripts to the app, under five codes in a row. */

/** The first code of the editor's pages. */
export const EDITOR_ERROR = 7880

/** Distance of each kind of report from the first code. */
export const Report = { Script: 0, Resource: 1, Unknown: 2, Rejection: 3, LateHandledRejection: 4 } as const

/**
 * Watches the page for the rest of its life. Errors keep going their way to other listeners; only the web view's own
 * report of an unhandled rejection is held back.
 */
export function watchScriptErrors(
  page: Pick<Window, 'addEventListener'>,
  firstCode: number,
  report: (code: number, text: string) => void,
): void {
  function onError(event: ErrorEvent): void {
    const { target } = event
    const error: Partial<Error> | null | undefined = event.error
    if (typeof error === 'object' && error) {
      const { message = event.message, stack = '' } = error
      report(firstCode + Report.Script, [message, event.lineno, event.colno, stack].join(','))
    } else if (target && 'tagName' in target) {
      report(firstCode + Report.Resource, `Resource Error: ${String(target.tagName)},${addressOf(target)}`)
    } else {
      report(firstCode + Report.Unknown, `Unknown Error: ${event.message || JSON.stringify(event)}`)
    }
  }

  function onRejection(event: PromiseRejectionEvent): void {
    event.preventDefault()
    report(firstCode + Report.Rejection, `Promise Error: ${textOfReason(event.reason)}`)
  }

  function onLateHandled(event: PromiseRejectionEvent): void {
    report(firstCode + Report.LateHandledRejection, `Handled Promise Error: ${textOfReason(event.reason)}`)
  }

  // Failed resources do not bubble: only the capture phase sees them.
  page.addEventListener('error', onError, true)
  page.addEventListener('unhandledrejection', onRejection, true)
  page.addEventListener('rejectionhandled', onLateHandled, true)
}

function addressOf(element: EventTarget): string {
  if ('src' in element && element.src) return String(element.src)
  return 'href' in element ? String(element.href) : ''
}

function textOfReason(reason: unknown): string {
  if (typeof reason === 'object' && reason && 'stack' in reason && reason.stack) return String(reason.stack)
  return String(reason ?? '') || '未知Promise错误'
}
