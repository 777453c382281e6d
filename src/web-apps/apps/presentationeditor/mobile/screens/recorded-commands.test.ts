/*
 * Tests the logic behind the screens without a real engine. For commands and menus, a proxy takes
 * the place of the editor: it answers from a given record and notes calls to functions in a list
 * that a test can compare. Functions and stores that need no editor, such as those for
 * transitions, slide sizes and themes, are called directly with plain values.
 */
import { expect, test } from 'vitest'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import type { SelectionFormat } from '../../../../../engine/word/editor/selection-format'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { SlideContextMenuController } from '../context-menu'
import { PresentationSettingsStore } from '../stores/presentation-settings'
import { themeEntries } from '../stores/slide-design'
import { onSlideLayout } from './add/slide-tab'
import { effectsOf, startOfType } from './edit/transitions'
import { onSaveFormat } from './settings/download'

type Call = readonly [name: string, ...args: unknown[]]

/** Returns services whose editor records all calls. `answers` has the results of its members, by their names. */
function startScreens(answers: Readonly<Record<string, unknown>> = {}) {
  const calls: Call[] = []
  // A plain value in `answers` is returned as a property. A function, or a name without an answer,
  // becomes a function that records its call and returns the answer's result or undefined.
  const editor = new Proxy(answers, {
    // Makes `in` checks succeed for every name, even one without an answer.
    has: () => true,
    get: (_target, name) => {
      const answer = answers[String(name)]
      if (answer !== undefined && typeof answer !== 'function') return answer
      return (...args: unknown[]) => {
        calls.push([String(name), ...args])
        return typeof answer === 'function' ? answer() : undefined
      }
    },
  })
  // Closing a panel goes into the same list as the editor calls, so their order can be compared.
  // The translation is the last part of the key: "View.Edit.textLayout" gives "textLayout".
  const services = {
    editorApi: { get: () => editor },
    translation: { t: (key: string) => key.split('.').at(-1) },
    mainPanels: { closeOptions: (name: string) => calls.push(['close', name]) },
  } as unknown as ApplicationServices
  return { services, calls }
}

test('choosing a layout adds a slide, and the settings close with or without a chosen file type', () => {
  const { services, calls } = startScreens()
  onSlideLayout(services, 3)
  onSaveFormat(services)
  onSaveFormat(services, c_oZylFileType.PPTX)
  // Only the name and first argument are kept. `{}` matches the download options whatever their
  // fields are. The call without a type leaves just a "close" entry, and the call with a type
  // downloads before it closes.
  expect(calls.map(([name, value]) => [name, value])).toMatchObject([
    ['AddSlide', 3],
    ['close', 'add'],
    ['close', 'settings'],
    ['zyl_DownloadAs', {}],
    ['close', 'settings'],
  ])
})

test('each type of transition offers the effects that fit it', () => {
  // Types 0 and 10 have no entry in the table of slices, so the fallback range [0, -1] becomes
  // slice(0, 0), an empty list.
  const offered = Array.from({ length: 11 }, (_, type) => effectsOf(type).map(({ value }) => value))
  const sides = [2, 3, 4, 5]
  const corners = [...sides, 6, 7, 8, 9]
  const expected = [
    [],
    [0, 1],
    sides,
    corners,
    [10, 11, 12, 13],
    corners,
    corners,
    [14, 15, 16],
    [17, 18, 19],
    [20, 21, 22],
    [],
  ]
  expect(offered).toEqual(expected)
})

test('a new transition type keeps the duration of the previous type', () => {
  const before = (type: number, duration: number) => ({ type, duration }) as Parameters<typeof startOfType>[1]
  // Type 1 had a positive duration, so 1500 is kept, while the option becomes the first effect of
  // type 2.
  expect(startOfType(2, before(1, 1500))).toEqual({ type: 2, option: 2, duration: 1500 })
  // Type 0 means that there was no transition, so its 1500 is ignored in favour of the default
  // 500.
  expect(startOfType(2, before(0, 1500))).toEqual({ type: 2, option: 2, duration: 500 })
  expect(startOfType(1, before(2, 0))).toEqual({ type: 1, option: 0, duration: 500 })
  // A type without effects returns early, so neither option nor duration is among the changed
  // fields.
  expect(startOfType(0, before(2, 900))).toEqual({ type: 0 })
})

test('the offered slide size is found by its proportions', () => {
  const settings = new PresentationSettingsStore()
  // The last two sizes both have the proportion 0.5625, which shows that the later one wins.
  settings.initSlideSizes([
    [254, 190.5],
    [320, 180],
    [160, 90],
  ])
  // One store is used for all four sizes, so their order matters. 100 × 100 matches nothing: the
  // index is still undefined the first time, but stays 2 after 640 × 360. 508 × 381 has the
  // proportion 0.75, like 254 × 190.5.
  const indexes = (
    [
      [100, 100],
      [508, 381],
      [640, 360],
      [100, 100],
    ] as const
  ).map(([width, height]) => {
    settings.changeSizeIndex(width, height)
    return settings.slideSizeIndex
  })
  expect(indexes).toEqual([undefined, 0, 2, 2])
  // The page size is stored even if no offered size matches it.
  expect(settings.currentPageSize).toEqual({ width: 100, height: 100 })
})

test('built-in themes have their place in the strip of previews, other themes their own picture', () => {
  const theme = (index: number, image = '') => ({
    get_Index: () => index,
    get_Name: () => `T${index}`,
    get_Image: () => image,
  })
  // The offset is the position in the first list times the preview height of 40, so the second
  // theme starts at 40. Themes of the second list keep 0 and carry their own image.
  expect(themeEntries([theme(0), theme(1)], [theme(-1, 'data:x')])).toEqual([
    { themeId: 0, name: 'T0', offsety: 0 },
    { themeId: 1, name: 'T1', offsety: 40 },
    { themeId: -1, name: 'T-1', offsety: 0, imageUrl: 'data:x' },
  ])
  expect(themeEntries()).toEqual([])
})

const inText = { hasSelection: true, isOfDrawings: false } as SelectionFormat
const slide = { currentSlide: {}, focus: 'slide' }
const comments = { zyl_getCommentsHere: () => [], zyl_canAddComment: () => false }

// Each row has the editor's answers and the captions expected in order, first for reading, then
// for editing.
test.each<[place: string, answers: object, reading: readonly string[], editing: readonly string[]]>([
  [
    'selected text',
    { presentation: slide, canCopy: () => true, zyl_getSelectionFormat: () => inText, zyl_getLink: () => ({}) },
    ['menuCopy', 'menuOpenLink', 'menuSelectAll'],
    ['menuCut', 'menuCopy', 'menuPaste', 'menuOpenLink', 'menuEdit', 'menuDelete', 'menuSelectAll'],
  ],
  [
    'an empty slide',
    { presentation: slide, canCopy: () => false },
    [],
    ['menuPaste', 'menuNewSlide', 'menuDuplicateSlide', 'menuDeleteSlide', 'menuEdit'],
  ],
  [
    'a thumbnail',
    { presentation: { ...slide, focus: 'thumbnails' }, canCopy: () => true },
    ['menuCopy'],
    ['menuCut', 'menuCopy', 'menuPaste', 'menuNewSlide', 'menuDuplicateSlide', 'menuDeleteSlide'],
  ],
  [
    'a presentation without slides',
    { presentation: { focus: 'slide' }, canCopy: () => false },
    [],
    ['menuPaste', 'menuNewSlide'],
  ],
])('the context menu of %s offers only what is possible there', (_place, answers, reading, editing) => {
  const captions = (mayEdit: boolean) => {
    // Later entries win: a row can replace the defaults before it, but not `permits`, which comes
    // last.
    const { services } = startScreens({ ...comments, isCopyingAllowed: true, ...answers, permits: () => mayEdit })
    return new SlideContextMenuController(services).initMenuItems(() => true).map(({ caption }) => caption)
  }
  expect([captions(false), captions(true)]).toEqual([reading, editing])
})
