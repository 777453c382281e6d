/*
 * Checks that `announceFonts` turns a served font list into an event whose fonts carry their names
 * and picture indexes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { EventRegistry } from './event-registry'
import { announceFonts } from './font-events'

beforeEach(() => {
  resetEngine()
  // Global function of pages, which doesn't exist here. The engine uses it to notice when the connection is back.
  vi.stubGlobal('addEventListener', vi.fn())
})
afterEach(() => vi.unstubAllGlobals())

test('the interface is told about the served fonts, each with the index of its picture', async () => {
  platform.fetchText = async () => `
    window["__all_fonts_js_version__"] = 2;
    window["__fonts_files"] = ["000"];
    window["__fonts_infos"] = [["Arial",0,0,-1,-1,-1,-1,-1,-1],["SimSun",0,0,-1,-1,-1,-1,-1,-1]];`
  const editor = new EventRegistry()
  // The event is raised only after an `await` inside `announceFonts`, so a handler registered
  // after this call, in the same synchronous run, still hears it. Awaiting the promise before
  // registering would miss the event.
  const isAnnounced = announceFonts(editor)
  const heard = vi.fn<(name: string, thumbnail: number) => void>()
  editor.zyl_registerCallback('zyl_onInitEditorFonts', fonts =>
    fonts.forEach(font => heard(font.zyl_getFontName(), font.zyl_getFontThumbnail())),
  )
  await isAnnounced
  expect(heard.mock.calls).toEqual([
    ['Arial', 0],
    ['SimSun', 1],
  ])
})
