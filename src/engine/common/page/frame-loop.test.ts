/*
 * Replaces the frame requests of the platform with a list, so that the test runs each frame by
 * hand and counts the requested ones.
 */
import { expect, test } from 'vitest'
import { platform } from '../base/platform'
import { FrameLoop } from './frame-loop'

test('a step can request others: later ones run in the same frame, earlier ones in the next, and a failing step only delays those after it', () => {
  const frames: ((time: number) => void)[] = []
  platform.requestFrame = callback => frames.push(callback)
  const done: string[] = []
  let rounds = 0
  const loop = new FrameLoop({
    layout: () => void done.push('layout'),
    scroll: () => {
      done.push('scroll')
      loop.mark('draw')
      // Only the first round marks a step whose turn has passed, so the next frame holds nothing
      // but `layout`.
      if (rounds++ === 0) loop.mark('layout')
    },
    draw: () => {
      done.push('draw')
      if (rounds === 3) throw new Error('Nothing can be drawn')
    },
    caret: () => void done.push('caret'),
  })
  const runFrames = (): readonly [frames: number, steps: string] => {
    const count = frames.length
    // Emptying the list first keeps frames that are requested during this run for the next call.
    for (const frame of frames.splice(0)) frame(0)
    return [count, done.splice(0).join(' ')]
  }

  loop.mark('scroll')
  loop.mark('caret')
  expect(runFrames()).toEqual([1, 'scroll draw caret'])
  expect(runFrames()).toEqual([1, 'layout'])
  loop.mark('scroll')
  expect([runFrames(), runFrames()]).toEqual([
    [1, 'scroll draw'],
    [0, ''],
  ])

  loop.mark('scroll', 'caret')
  expect(runFrames).toThrow('Nothing can be drawn')
  // The error skipped the `splice` of `done`, so 'scroll' and 'draw' are still listed.
  done.length = 0
  expect(runFrames()).toEqual([1, 'caret'])
})
