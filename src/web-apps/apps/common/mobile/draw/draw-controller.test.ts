/*
 * Tests the drawing controller against a fake editor that records each drawing command in a list.
 * The tests drive the controller through notifications, direct calls and the engine callbacks it
 * has registered, then compare the recorded commands or the state of the controller. Storage is a
 * plain map, which lets one test hand the saved settings to a second controller and another start
 * from invalid ones.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { zyl_CStroke } from '../../../../../engine/common/drawing/format/stroke-conversion'
import { NotificationEmitter } from '../services/notifications'
import { AppOptionsStore } from '../stores/app-options-store'
import { DrawController } from './draw-controller'

afterEach(() => vi.unstubAllGlobals())

/** Starts a controller whose editor records its calls. `stored` can be passed on to a later controller. */
function startDrawing(stored = new Map<string, unknown>()) {
  const calls: (readonly [name: string, pen?: object])[] = []
  const listeners = new Map<string, () => void>()
  // An object, so that a test can change the answer of `zyl_HaveInks` after the start.
  const ink = { isThere: true }
  // Makes a fake command that records its name and, if it gets a stroke, the colour, width and
  // transparency as plain values that can be compared.
  const note = (name: string) => (stroke?: zyl_CStroke) => {
    const { color, width, transparent } = stroke ?? {}
    calls.push(stroke ? [name, { color: [color?.r, color?.g, color?.b], width, transparent }] : [name])
  }
  const editor = {
    zyl_StartDrawInk: note('pen'),
    zyl_StartInkEraser: note('eraser'),
    zyl_RemoveAllInks: note('eraseAll'),
    zyl_StopInkDrawer: note('stop'),
    zyl_HaveInks: () => ink.isThere,
    // Keeps one listener for each event name, which the tests call to imitate the engine.
    zyl_registerCallback: (name: string, listener: () => void) => listeners.set(name, listener),
  }
  const notifications = new NotificationEmitter()
  const storage = {
    getJson: (name: string) => stored.get(name) ?? null,
    setJson: (name: string, value: unknown) => void stored.set(name, value),
  }
  const storeAppOptions = new AppOptionsStore()
  const services = { editorApi: { get: () => editor }, notifications, storage, stores: { storeAppOptions } }
  const controller = new DrawController({ ...services, device: { android: true } } as never)
  controller.connect()
  return { controller, calls, notifications, stored, ink, storeAppOptions, listeners }
}

test('pens draw with their settings, which are kept for the next time', () => {
  const first = startDrawing()
  first.notifications.trigger('draw:start')
  expect(first.storeAppOptions.isDrawMode).toBe(true)
  first.controller.selectTool('highlighter')
  first.controller.changeSettings({ opacity: 30 })
  first.controller.addColor('#010203')
  first.notifications.trigger('draw:stop')
  // Every change of tool, opacity or colour hands the pen to the editor again. The transparency is
  // the opacity times 2.55, so 30 percent gives 76.5.
  expect(first.calls).toEqual([
    ['pen', { color: [255, 0, 0], width: 2, transparent: 2.55 * 100 }],
    ['pen', { color: [255, 252, 84], width: 5, transparent: 2.55 * 50 }],
    ['pen', { color: [255, 252, 84], width: 5, transparent: 76.5 }],
    ['pen', { color: [1, 2, 3], width: 5, transparent: 76.5 }],
    ['stop'],
  ])

  // A second controller on the same map stands for the next start of the application.
  const next = startDrawing(first.stored).controller
  expect(next.settings.highlighter).toEqual({ color: '#010203', opacity: 30, lineSize: 5 })
  expect(next.colors).toHaveLength(10)
})

test.each([
  ['sheet', 'sse', 'zyl_onActiveSheetChanged'],
  ['slide', 'pe', 'zyl_onCurrentPageChanged'],
])('the current tool also draws on the next %s, until drawing ends', (_, type, event) => {
  vi.stubGlobal('editorType', type)
  const { calls, notifications, listeners } = startDrawing()
  // After `draw:start` the event must select the pen a second time; after `draw:stop` it must do
  // nothing, so "stop" stays the last call.
  for (const step of ['draw:start', 'draw:stop'] as const) {
    notifications.trigger(step)
    listeners.get(event)?.()
  }
  expect(calls.map(([name]) => name)).toEqual(['pen', 'pen', 'stop'])
})

test('the erasers are available only if there is ink, and erasing everything keeps the pen selected', () => {
  const { controller, calls, notifications, ink, listeners } = startDrawing()
  notifications.trigger('draw:start')
  // Empties the list in place, since the fake commands hold on to this same array. The pen call
  // from the start is dropped.
  calls.length = 0
  controller.eraseAll()
  // The pen is handed to the editor again after erasing, so the user can go on drawing at once.
  expect(calls.map(([name]) => name)).toEqual(['eraseAll', 'pen'])
  // The fake editor still reports ink here, so the false value does not come from asking it.
  expect(controller).toMatchObject({ currentTool: 'pen', canErase: false })
  // PDF files only raise the last two.
  for (const event of ['zyl_onFocusObject', 'zyl_onUserActionEnd', 'zyl_onUndoRedo']) {
    // True comes before false, so `canErase` is false again when the next event begins and each
    // event has to cause both changes itself.
    for (const isThere of [true, false]) {
      ink.isThere = isThere
      listeners.get(event)?.()
      expect([event, controller.canErase]).toEqual([event, isThere])
    }
  }
})

test('invalid stored settings are ignored', () => {
  // Only the line size is valid. It must survive while the colour and the opacity fall back to
  // their defaults, so each field is judged on its own.
  const pen = { color: 'url(x)', opacity: 300, lineSize: 3 }
  const { controller } = startDrawing(
    new Map<string, unknown>([
      ['draw-settings', { pen, highlighter: 7 }],
      ['draw-colors', [null, 'red']],
    ]),
  )
  expect(controller.settings.pen).toEqual({ color: '#FF0000', opacity: 100, lineSize: 3 })
  // The stored highlighter is a number instead of an object, so all its settings come from the
  // defaults.
  expect(controller.settings.highlighter.lineSize).toBe(5)
  expect(controller.colors[0]).toBe('#FF0000')
})
