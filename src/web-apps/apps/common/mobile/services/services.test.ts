import { expect, test, vi } from 'vitest'
import type { Gateway } from './contracts'
import { LongActionsStack } from './long-actions-stack'
import { GatewayBackedStorage } from './mobile-local-storage'

function recordingGateway() {
  const commands = new Map<string, (data: unknown) => void>()
  const internalMessage = vi.fn()
  const gateway = { internalMessage, on: (name: string, handler: () => void) => commands.set(name, handler) }
  return {
    gateway: gateway as unknown as Gateway,
    internalMessage,
    command: (name: string, data: unknown) => commands.get(name)?.(data),
  }
}

/** Page in a web view that forbids storage. */
const forbidden = Object.defineProperty({} as { localStorage: Storage }, 'localStorage', {
  get() {
    throw new Error('SecurityError')
  },
})

test('without storage in the web view, values are kept in memory and by the host', () => {
  const { gateway, internalMessage, command } = recordingGateway()
  const storage = new GatewayBackedStorage(gateway, forbidden)
  storage.setItem('k', 'v')
  expect(internalMessage).not.toHaveBeenCalled()
  storage.setBool('on', true, true)
  storage.setItem('guest-id', '5')
  storage.save()
  const sent = (keys: object) => ['localstorage', { cmd: 'set', keys }]
  expect(internalMessage.mock.calls).toEqual([
    sent({ 'mobile-on': '1' }),
    sent({ 'mobile-k': 'v', 'mobile-on': '1', 'guest-id': '5' }),
  ])
  command('internalCommand', { command: 'other', data: { keys: {} } })
  expect(storage.getItem('k')).toBe('v')
  command('internalCommand', { type: 'localstorage', keys: { 'mobile-new': '{"a":1}', 'mobile-bad': '{' } })
  expect([storage.getItem('k'), storage.getJson('new'), storage.getJson('bad', 0), storage.getBool('bad')]).toEqual([
    null,
    { a: 1 },
    0,
    true,
  ])
})

test('the storage of the web view is used if there is one, even if it is full', () => {
  const stored = new Map<string, string>()
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      if (value === 'large') throw new Error('QuotaExceededError')
      stored.set(key, value)
    },
  } as Storage
  const { gateway, internalMessage } = recordingGateway()
  const storage = new GatewayBackedStorage(gateway, { localStorage })
  storage.setItem('x', 'guest-id', true)
  storage.setItem('x', 'large')
  storage.setBool('off', false)
  expect([...stored]).toEqual([
    ['mobile-x', 'guest-id'],
    ['mobile-off', '0'],
  ])
  expect([storage.getBool('off', true), storage.getBool('absent', true)]).toEqual([false, true])
  storage.save()
  expect(internalMessage).not.toHaveBeenCalled()
})

test('ending a long action removes the last entry that is equal to it', () => {
  const stack = new LongActionsStack<{ id: number; text?: string }>({ weakCompare: (a, b) => a.id === b.id })
  for (const entry of [{ id: 1 }, { id: 1, text: 'b' }, { id: 2 }]) stack.push(entry)
  expect(stack.exist({ text: 'b', id: 1 })).toBe(false)
  expect(stack.get({ id: 1 })).toEqual({ id: 1, text: 'b' })
  expect(stack.pop({ id: 1 })).toEqual({ id: 1 })
  expect(stack.pop({ id: 1 })).toBeUndefined()
})
