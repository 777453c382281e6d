/*
 * Feeds made-up pointer events to a ShowPointer with a stub player, and checks the order of the
 * calls that reach the ink.
 */
import { expect, test } from 'vitest'
import { ShowPointer } from './show-pointer'
import type { SlideShowPlayer } from './slide-show-player'

test('a hand that rests on the slide does not disturb the pen that draws there', () => {
  const stage = Object.assign(new EventTarget(), { setPointerCapture() {} })
  const drawn: string[] = []
  const player = {
    place: { root: new EventTarget(), stage, takeFocus() {} },
    screens: { isButton: () => false },
    canvas: { toSlidePoint: (point: object) => point },
    isDrawing: true,
    ink: {
      press: (kind: string, { x }: { readonly x: number }) => drawn.push(`${kind} ${x}`),
      cancelStroke: () => drawn.push('cancel'),
    },
  }
  new ShowPointer(player as unknown as SlideShowPlayer)
  const send = (name: string, pointerType: 'touch' | 'pen', clientX: number) => {
    const pointerId = pointerType === 'pen' ? 1 : 2
    // Hand and pen are both primary, as browsers have one primary pointer per pointer type, so
    // only id and type tell them apart.
    stage.dispatchEvent(Object.assign(new Event(name), { pointerType, pointerId, clientX, isPrimary: true, button: 0 }))
  }
  send('pointerdown', 'touch', 90)
  // The hand has already begun a stroke at 90, so the pen cancels that before its own starts.
  send('pointerdown', 'pen', 10)
  send('pointermove', 'touch', 91)
  send('pointermove', 'pen', 11)
  send('pointerup', 'touch', 91)
  // Ignored while the pen is down, so its release at 92 draws nothing either.
  send('pointerdown', 'touch', 92)
  send('pointerup', 'pen', 12)
  send('pointerup', 'touch', 92)
  expect(drawn).toEqual(['down 90', 'cancel', 'down 10', 'move 11', 'up 12'])
})
