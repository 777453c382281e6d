/*
 * Checks with fake timers that 'textRect' brings up the keyboard after 100 ms and that 'rect'
 * never does.
 */
import { expect, test, vi } from 'vitest'
import { showKeyboardForShape } from './insert-tabs'

test('the keyboard opens after a text box is inserted, but not after another shape', async () => {
  vi.useFakeTimers()
  const showKeyboard = vi.fn<() => void>()
  showKeyboardForShape('rect', () => ({ showKeyboard }))
  // Runs every pending timer, so that even a delayed call for 'rect' would be noticed.
  await vi.runAllTimersAsync()
  expect(showKeyboard).not.toHaveBeenCalled()
  showKeyboardForShape('textRect', () => ({ showKeyboard }))
  await vi.advanceTimersByTimeAsync(99)
  expect(showKeyboard).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(showKeyboard).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
