/*
 * Checks how review settings are chosen when a document opens, which display mode the screens
 * show, and how changes are put into words. The opening tests run the real `ReviewStart`, stores
 * and notifications against a fake editor and storage, and compare the commands that the editor
 * receives, in their order. The remaining tests call `visibleMode` and `describeChange` directly
 * with small fakes. Casts to `never` or `unknown` let these fakes contain only the members that
 * the tested code uses.
 */
import { expect, test, vi } from 'vitest'
import { CParagraphProps } from '../../../../../engine/word/text/props/paragraph-props'
import { solidFillFromRgb } from '../../../../../engine/common/drawing/format/fills'
import { CRunProps } from '../../../../../engine/word/text/props/run-props'
import { c_oZylRevisionsChangeType } from '../../../../../engine/word/text/revisions/revision'
import type { RevisionChange } from '../../../../../engine/word/editor/revision-change'
import { createStores } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import { describeChange } from './change-description'
import { visibleMode } from './review-controller'
import { ReviewStart } from './review-start'

/**
 * Starting conditions of one opened document. Fields that are left out stand for an empty
 * configuration, no permissions set, nothing stored, and a text with changes.
 */
interface Situation {
  readonly config?: object
  readonly permissions?: object
  readonly stored?: Record<string, string>
  readonly hasChanges?: boolean
}

/** Opens a document, and returns what the engine is told to do, followed by the display mode on the screens. */
function open({ config = {}, permissions = {}, stored = {}, hasChanges = true }: Situation) {
  vi.stubGlobal('editorType', 'de')
  // Names are used here without the prefix that the real storage adds. `setItem` writes into the
  // caller's object, so several calls of `open` can share what was stored.
  const storage = {
    getItem: (name: string) => stored[name] ?? null,
    itemExists: (name: string) => name in stored,
    getBool: (name: string) => stored[name] === '1',
    setItem: (name: string, value: string) => void (stored[name] = value),
  } as unknown as MobileLocalStorage
  const stores = createStores(storage)
  stores.storeAppOptions.setConfigOptions(config)
  stores.storeAppOptions.setDocumentPermissions(permissions, 'key')
  const asked: unknown[] = []
  // `zyl_SetTrackRevisions` is needed even where recording plays no part, because `reviewEditorOf`
  // recognises a review editor by this member.
  const editor = {
    document: { isReviewPreview: false },
    zyl_SetTrackRevisions: (isOn: boolean) => asked.push(isOn),
    zyl_HaveRevisionsChanges: () => hasChanges,
    zyl_SetDisplayModeInReview: (mode: number) => asked.push(mode),
  }
  const notifications = new NotificationEmitter()
  new ReviewStart({ editorApi: { get: () => editor }, stores, storage, notifications } as never)
  // "engineCreated" is not triggered, so the fake editor needs no `zyl_registerCallback`.
  notifications.trigger('document:ready')
  return [...asked, stores.storeReview.displayMode]
}

const view = { config: { mode: 'view' } }
/**
 * The name ends in the file key "key" that `open` passes to `setDocumentPermissions`.
 */
const recorded = { 'de-mobile-track-changes-key': '1' }

// Booleans are calls that set recording, and numbers are display modes: 0 for "markup", 2 for
// "final", 3 for "original". In the first row nobody chose about recording, so no boolean appears.
// In the last row a viewer opens a text without changes, so the editor is told nothing and the
// store keeps its initial "markup".
test.each<[Situation, readonly unknown[]]>([
  [{}, [0, 'markup']],
  [{ stored: recorded }, [true, 0, 'markup']],
  [{ stored: recorded, config: { customization: { trackChanges: false } } }, [false, 0, 'markup']],
  [{ config: { customization: { review: { trackChanges: true, reviewDisplay: 'FINAL' } } } }, [true, 2, 'final']],
  [
    { config: { customization: { reviewDisplay: 'preview' } }, stored: { 'de-view-review-mode': 'final' } },
    [0, 'markup'],
  ],
  [view, [3, 'original']],
  [{ ...view, stored: { 'de-view-review-mode': 'final' } }, [2, 'final']],
  [{ ...view, hasChanges: false }, ['markup']],
])('with %j, an opened document gets the review settings %j', (situation, opened) => {
  expect(open(situation)).toEqual(opened)
})

// All three documents share one `stored` object. If the host's "final" were saved like a user's
// choice, the third document would open as "final" instead of "original".
test('the display mode that a host sets for viewers applies to its own documents only', () => {
  const stored = {}
  const final = { config: { mode: 'view', customization: { reviewDisplay: 'final' } }, stored }
  expect([open({ ...view, stored }), open(final), open({ ...view, stored })].map(seen => seen.at(-1))).toEqual([
    'original',
    'final',
    'original',
  ])
})

test.each([
  ['final', false, 'final'],
  // "Final" was chosen before there were changes.
  ['final', true, 'markup'],
  ['simple', true, 'simple'],
])('without a preview, a text in the mode %s, with changes: %s, is shown as %s', (chosen, hasChanges, visible) => {
  const stores = createStores({ getItem: () => null } as unknown as MobileLocalStorage)
  const editor = { zyl_SetTrackRevisions() {}, zyl_HaveRevisionsChanges: () => hasChanges }
  stores.storeReview.changeDisplayMode(chosen)
  expect(visibleMode({ editorApi: { get: () => editor }, stores } as never)).toBe(visible)
})

// The expected text joins heading and details with "|". Numbers within a text value stand for
// objects, so 0 becomes `<textImage>` and 3 becomes `<textEquation>`. A spacing of 10 is written
// as 1.00 cm, and empty properties give a heading without a colon.
test.each<[keyof typeof c_oZylRevisionsChangeType, string, unknown]>([
  ['TextAdd', 'textInserted|Tom & Jerry <textImage> <textEquation>', ['Tom & Jerry', 0, 3]],
  ['TextAdd', 'textInserted|<textSpace>', ['  ']],
  [
    'TextPr',
    'textFormatted:|textNot textBold, 12, textSpacing 1.00 cm',
    new CRunProps({ Bold: false, FontSize: 12, Spacing: 10 }),
  ],
  ['TextPr', 'textFormatted|', new CRunProps()],
  ['TextPr', 'textFormatted:|textColor', new CRunProps({ Unifill: solidFillFromRgb(255, 0, 0) })],
  [
    'ParaPr',
    'textParaFormatted:|textNoKeepLines, Heading',
    new CParagraphProps({ KeepNext: false, KeepLines: false, PStyle: '7' }),
  ],
  ['RowsAdd', 'textTableRowsAdd|', undefined],
])('a change of the type %s is described as "%s"', (type, text, value) => {
  const change = {
    get_Type: () => c_oZylRevisionsChangeType[type],
    get_Value: () => value,
    get_MoveType: () => 0,
  } as unknown as RevisionChange
  // The translation returns its key, so the expectations depend on no language. Each style id,
  // such as "7", is named "Heading".
  const { heading, details } = describeChange(change, { text: name => name, styleName: () => 'Heading' })
  expect(`${heading}|${details}`).toBe(text)
})
