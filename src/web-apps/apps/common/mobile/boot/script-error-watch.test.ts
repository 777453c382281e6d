/*
 * Sends single events to `watchScriptErrors` through a plain `EventTarget` and compares the code
 * and text that it reports. Each row expects exactly one report, so an event that is reported
 * twice fails as well.
 */
import { expect, test } from 'vitest'
import { watchScriptErrors } from './script-error-watch'

const failure = Object.assign(new Error('no sheet'), { stack: 'Error: no sheet\n    at open' })

function event(type: string, fields: object): Event {
  // Only a cancelable event can record `preventDefault()`. Without this option `defaultPrevented`
  // would stay false for the unhandled rejections too.
  return Object.assign(new Event(type, { cancelable: true }), fields)
}

/** Creates the error event of a picture that failed to load. The event's target is the picture itself. */
function failedPicture(): Event {
  const error = new Event('error')
  // `target` is a getter without a setter, so plain assignment would throw. An own property hides
  // the getter, even while the event is dispatched.
  Object.defineProperty(error, 'target', { value: { tagName: 'IMG', src: 'http://a/b.png' } })
  return error
}

test.each([
  [
    7880,
    'no sheet,3,9,Error: no sheet\n    at open',
    event('error', { error: failure, message: 'Uncaught', lineno: 3, colno: 9 }),
  ],
  [7881, 'Resource Error: IMG,http://a/b.png', failedPicture()],
  [7882, 'Unknown Error: Script error.', event('error', { message: 'Script error.', error: null })],
  [7883, 'Promise Error: Error: no sheet\n    at open', event('unhandledrejection', { reason: failure })],
  [7883, 'Promise Error: late', event('unhandledrejection', { reason: 'late' })],
  [7883, 'Promise Error: 未知Promise错误', event('unhandledrejection', {})],
  [7884, 'Handled Promise Error: late', event('rejectionhandled', { reason: 'late' })],
])('an error is reported with the code %i and the text "%s"', (code, text, occasion) => {
  const page = new EventTarget()
  const reports: unknown[] = []
  watchScriptErrors(page, 7880, (...report) => reports.push(report))
  page.dispatchEvent(occasion)
  expect(reports).toEqual([[code, text]])
  expect(occasion.defaultPrevented).toBe(occasion.type === 'unhandledrejection')
})
