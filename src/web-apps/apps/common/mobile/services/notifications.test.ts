import { expect, test } from 'vitest'
import { NotificationEmitter } from './notifications'

test('handlers run in order, can be removed while they run, and are removed one at a time', () => {
  const emitter = new NotificationEmitter()
  const calls: string[] = []
  const first = (text: string) => {
    calls.push(`first ${text}`)
    emitter.off('sheet', first)
    emitter.off('sheet', second)
  }
  const second = (text: string) => void calls.push(`second ${text}`)
  emitter.on({ sheet: first, page: second })
  emitter.on('sheet', second)
  emitter.on('sheet', second)
  emitter.off('sheet', () => {})

  emitter.trigger('sheet', 'a')
  emitter.trigger('sheet', 'b')
  emitter.trigger('nobody')
  expect(calls).toEqual(['first a', 'second a', 'second a', 'second b'])
})
