/**
 * Reports script errors of a page, and resources that it fails to load, to the app. Each type of report has its own
 * code.
 */

/** First error code of the editor pages. */
export const EDITOR_ERROR = 7880

/** Types of reports, as the difference between their code and the first one. */
export const Report = { Script: 0, Resource: 1, Unknown: 2, Rejection: 3, LateHandledRejection: 4 } as const

/**
 * Property that marks elements whose failure isn't reported: their resource is requested again when it is needed, or
 * the app already knows about the problem.
 */
export const UNREPORTED = 'isFailureUnreported'

/**
 * Reports all errors until the page is closed. Other listeners still receive them, but the web view doesn't log
 * unhandled rejections itself.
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
      if (UNREPORTED in target) return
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

  // The events of resources that fail to load don't bubble, so they can only be received in the capture phase.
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
