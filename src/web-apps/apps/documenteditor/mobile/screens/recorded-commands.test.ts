/*
 * Checks that the mobile screens send the right commands to the editor, without a real engine.
 * startScreens builds services around a proxy that notes the name and arguments of the commands
 * called on it and returns prepared answers. A test then runs the actions behind the screens and
 * compares the recorded calls, or the state of the options store, with what it expects. The unit
 * of length is shared by the whole module, so the test that changes it sets it back at the end.
 */
import { expect, test } from 'vitest'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { CTableOfContentsPr } from '../../../../../engine/word/document/fields/contents-settings'
import type { SelectionFormat } from '../../../../../engine/word/editor/selection-format'
import type { WordEditor } from '../../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { AppOptionsStore } from '../../../common/mobile/stores/app-options-store'
import { Metric, MetricUnit } from '../../../common/mobile/utils/metric'
import { TextContextMenuController } from '../context-menu'
import { controlActions } from '../../../common/mobile/view/controls/control-popups'
import { choicePages } from '../../../common/mobile/view/text/choice-pages'
import { headingLevels } from './edit/contents-table-pages'
import { tableActions } from '../../../common/mobile/view/text/table-pages'
import { stepLength } from '../../../common/mobile/view/text/number-rows'
import { deleteFilePassword, setFilePassword } from './settings/encryption-pages'
import { protect, unprotect } from './settings/protection'

/**
 * A recorded command: its name, followed by its arguments in order.
 */
type Call = readonly [name: string, ...args: unknown[]]

/** Creates services whose editor records its calls. `answers` are the results of its commands, by name. */
function startScreens(answers: Readonly<Record<string, unknown>> = {}) {
  const calls: Call[] = []
  // Makes the function that stands in for one command. A command without a prepared answer returns
  // undefined, which callers take as the result.
  const note =
    (name: string) =>
    (...args: unknown[]) => {
      calls.push([name, ...args])
      return answers[name]
    }
  // Makes the `in` operator deny names that end in _Cut, _Copy or _Paste and confirm all others.
  // Reading such a name still gives a recording function.
  const has = (_target: object, name: string | symbol) => !/_(?:Cut|Copy|Paste)$/.test(String(name))
  // isFillingForms is a plain property of the editor, so its answer is returned as it is. A
  // function in its place would count as true in a condition.
  const get = (_target: object, name: string | symbol) =>
    name === 'isFillingForms' ? answers[name] : note(String(name))
  const editor = new Proxy({}, { has, get }) as WordEditor
  const storeAppOptions = new AppOptionsStore()
  Object.assign(storeAppOptions, { isEdit: true, isViewer: false })
  // Holds just the parts that the tested code uses, hence the cast. The translation returns the
  // last part of a key, so 'Edit.textTable' becomes 'textTable' and captions can be compared
  // without a language file.
  const services = {
    editorApi: { get: () => editor },
    stores: { storeAppOptions },
    translation: { t: (key: string) => key.split('.').at(-1) },
    mainPanels: { closeOptions: () => {} },
  } as unknown as ApplicationServices
  // Leaves out queries, whose names start with zyl_get or permits, so a test needn't list what the
  // code merely reads. It filters anew at each call and so includes commands recorded since the
  // last one.
  const changes = () => calls.filter(([name]) => !/^zyl_get|^permits/.test(name))
  return { services, editor, changes, storeAppOptions }
}

test('choices and table actions call their commands', () => {
  const { editor, changes } = startScreens()
  choicePages.bullets.choose(editor, '▪')
  choicePages.lineSpacing.choose(editor, '1.15')
  // Runs the actions without asking isOffered, so merging is recorded although no table is
  // selected.
  for (const { run } of tableActions) run(editor)
  expect(changes()).toEqual([
    ['zyl_setList', '▪'],
    ['zyl_setParagraphProperty', 'lineSpacing', 1.15],
    ['zyl_addTableRows', 'before'],
    ['zyl_addTableRows', 'after'],
    ['zyl_addTableColumns', 'before'],
    ['zyl_addTableColumns', 'after'],
    ['zyl_mergeTableCells'],
    ['zyl_removeTableRows'],
    ['zyl_removeTableColumns'],
    ['zyl_removeTable'],
  ])
})

test('lengths change in steps of the user’s unit, and stay within their limits', () => {
  Metric.setCurrentMetric(MetricUnit.Centimetre)
  const limits = [0, 20] as const
  // In centimetres a step is 1 mm: 10 becomes 11, 0.5 would become -0.5 and stops at 0, and 20 is
  // already the upper limit.
  expect([stepLength(10, true, ...limits), stepLength(0.5, false, ...limits), stepLength(20, true, ...limits)]).toEqual(
    [11, 0, 20],
  )
  Metric.setCurrentMetric(MetricUnit.Point)
  // Lengths stay in millimetres whatever the unit. 25.4 mm is 72 pt, so a step up gives 73 pt,
  // about 25.75 mm.
  expect(stepLength(25.4, true, 0, 50)).toBeCloseTo((73 / 72) * 25.4)
  Metric.setCurrentMetric(MetricUnit.Centimetre)
})

test('a table of contents that lists styles can do without headings', () => {
  const settings = Object.assign(new CTableOfContentsPr(), { styles: [{ name: 'Chapter' }] })
  settings.put_OutlineRange(-1, -1)
  // A last level below the first is an empty range, so no heading level is listed. The least value
  // of 0 lets the user choose that, as the style still fills the table.
  expect(headingLevels(settings)).toEqual({ first: 1, last: 0, least: 0 })
})

test('the context menu offers what the selection and the user’s rights allow', () => {
  const format = { hasSelection: true, link: {}, table: { canMerge: false } } as unknown as SelectionFormat
  // Gives the captions of the menu for one set of rights, with fresh services each time. The
  // selection is the same throughout: selected text with a link, in a table whose cells can't be
  // merged.
  const captions = (mayEdit: boolean, isFillingForms = false) => {
    const rights = { permits: mayEdit, isFillingForms }
    const answers = { zyl_getSelectionFormat: format, ...rights, canCopy: true, zyl_getCommentsHere: [] }
    const { services } = startScreens(answers)
    return new TextContextMenuController(services).initMenuItems(() => true).map(({ caption }) => caption)
  }
  // Without the right to edit, what remains leaves the document as it is; the table adds nothing.
  expect(captions(false)).toEqual(['menuCopy', 'menuOpenLink', 'menuSelectAll'])
  const ofClipboard = ['menuCut', 'menuCopy', 'menuPaste']
  const ofTable = ['menuInsertRow', 'menuInsertColumn', 'menuDeleteRows', 'menuDeleteColumns']
  expect(captions(true)).toEqual([
    ...ofClipboard,
    'menuOpenLink',
    'menuEdit',
    'menuDelete',
    'menuSelectAll',
    ...ofTable,
  ])
  // While forms are filled in, the clipboard and deleting stay, but editing the link and the table
  // entries go.
  expect(captions(true, true)).toEqual([...ofClipboard, 'menuOpenLink', 'menuDelete', 'menuSelectAll'])
})

test('each choice for a content control calls a command for the control and closes the list', () => {
  const { services, changes } = startScreens()
  // Counts how often the list is closed; five actions must give exactly five.
  let closed = 0
  const actions = controlActions(services, { id: 'sdt' }, () => closed++)
  actions.onChangeItemList('2')
  actions.onAddItem('other')
  actions.onPictureFromLibrary()
  actions.onPictureFromAddress('http://example.com/a.png')
  actions.onRemovePicture()
  expect(changes()).toEqual([
    ['zyl_selectControlItem', 'sdt', '2'],
    ['zyl_setControlText', 'sdt', 'other'],
    ['zyl_setControlPicture', 'sdt'],
    ['zyl_setControlPicture', 'sdt', 'http://example.com/a.png'],
    ['zyl_removeControlPicture', 'sdt'],
  ])
  expect(closed).toBe(5)
})

test('a protection only takes effect if the engine accepts it', async () => {
  const { ReadOnly, TrackedChanges } = c_oZylEDocProtect
  // The engine refuses the change here, so the store has to keep its state and the functions have
  // to report false.
  const refused = startScreens({ zyl_changeProtection: false, zyl_getRestrictions: 128 })
  expect(await protect(refused.services, ReadOnly, 'x')).toBe(false)
  expect(refused.storeAppOptions).toMatchObject({ isProtected: false, isViewer: false })
  expect(await unprotect(refused.services, 'wrong')).toBe(false)
  // After the failed attempt, the restriction that the engine reported before is set again, so the
  // document doesn't stay open for editing.
  expect(refused.changes().at(-1)).toEqual(['zyl_setRestriction', 128])

  // The steps below share one store, so each starts from the state that the last one left: tracked
  // changes keep the text editable, read-only makes a viewer, and removing the protection undoes
  // both.
  const accepted = startScreens({ zyl_changeProtection: true })
  await protect(accepted.services, TrackedChanges, '')
  expect(accepted.storeAppOptions).toMatchObject({ isProtected: true, isViewer: false, canEditText: true })
  await protect(accepted.services, ReadOnly, '')
  expect(accepted.storeAppOptions).toMatchObject({ isViewer: true, canEditText: false })
  await unprotect(accepted.services, '')
  expect(accepted.storeAppOptions).toMatchObject({ isProtected: false, isViewer: false, typeProtection: 0 })
})

test('the password of a file can be removed after it has been set', () => {
  const { services, storeAppOptions, changes } = startScreens()
  setFilePassword(services, 'x')
  expect(storeAppOptions.isFileEncrypted).toBe(true)
  deleteFilePassword(services)
  expect(storeAppOptions.isFileEncrypted).toBe(false)
  // Removing has a command of its own instead of setting an empty password.
  expect(changes()).toEqual([['zyl_setCurrentPassword', 'x'], ['zyl_resetPassword']])
})
