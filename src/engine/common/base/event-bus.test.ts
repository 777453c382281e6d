/*
 * Checks that a later handler replaces an earlier one, and which unhandled names reach the
 * fallback function.
 */
import { expect, test } from 'vitest'
import { EventBus } from './event-bus'

interface Requests {
  canEdit: (sheet: string) => boolean
  zyl_onZoomChanged: (zoom: number) => void
}

test('the last handler of a name returns the result, and interface events without a handler are passed on', () => {
  const passedOn: unknown[] = []
  const bus = new EventBus<Requests>((...event) => passedOn.push(event))
  expect(bus.trigger('canEdit', 'Sheet1')).toBeUndefined()
  bus.handle('canEdit', () => true)
  bus.handle('canEdit', sheet => sheet === 'Sheet1')
  expect(bus.trigger('canEdit', 'Sheet2')).toBe(false)
  bus.trigger('zyl_onZoomChanged', 2)
  // The first `canEdit` call had no handler either, but it isn't listed because its name doesn't
  // begin with "zyl_on".
  expect(passedOn).toEqual([['zyl_onZoomChanged', [2]]])
})
