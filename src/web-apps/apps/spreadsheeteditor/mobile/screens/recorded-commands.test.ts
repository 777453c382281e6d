/*
 * Runs screen actions against an editor that only records calls, and compares the recorded names
 * and arguments with the expected ones. `startScreens` builds the services for most tests, with
 * prepared results for commands and prepared replies to dialogs. Editor commands, notifications
 * and the closing of panels go into one list, so a test can also check their order. Many tests
 * look at `changes`, which leaves out the calls that merely read.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylHyperlinkType } from '../../../../../engine/common/base/constants/hyperlink-type'
import { c_oZylSelectionType } from '../../../../../engine/common/base/constants/selection-type'
import menuTexts from '../../../common/mobile/lang/texts/en/shared/ContextMenu.json'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'
import { SheetContextMenuController } from '../context-menu'
import { dropdownItems, onChangeItemList } from '../dropdown-list'
import { movePlaces } from '../move-sheet-page'
import { storeWorksheets } from '../stores/worksheets'
import { addContextOf } from './add/add-options'
import { onInsertChart } from './add/insert-chart'
import { cellOperations } from './edit/cell-actions'

type Call = readonly [name: string, ...args: unknown[]]

/**
 * Returns services whose editor records all calls. `answers` has the results of its commands, by name. `replies` has
 * the user's replies to dialogs.
 */
function startScreens(answers: Readonly<Record<string, unknown>> = {}, replies: unknown[] = []) {
  const calls: Call[] = []
  // The call is recorded before the answer is returned. A command without an entry in `answers`
  // returns undefined.
  const note =
    (name: string) =>
    (...args: unknown[]) => {
      calls.push([name, ...args])
      return answers[name]
    }
  // Every property of this editor is a recording function, and `in` finds any name. Code under
  // test can thus call commands that no test lists, and an unexpected one shows up in the results.
  const editor = new Proxy({}, { has: () => true, get: (_target, name) => note(String(name)) })
  // Both kinds of question take their replies from the same queue, in the order in which they are
  // asked. When it is empty, the reply is undefined.
  const reply = async () => replies.shift()
  // Texts are replaced by their keys, so tests don't depend on wording. Only the warning about
  // addresses is real, because a test checks how the address is put into it.
  const services = {
    editorApi: { get: () => editor },
    dialogs: { ask: vi.fn(reply), askText: reply, alert: vi.fn(async () => {}) },
    translation: { t: (key: string) => (key === 'ContextMenu.txtWarnUrl' ? menuTexts.txtWarnUrl : key) },
    mainPanels: { closeOptions: (name: string) => calls.push(['closeOptions', name]) },
    notifications: { trigger: (name: string, ...args: unknown[]) => calls.push([name, ...args]) },
  }
  // Leaves out names that start with `zyl_get`, `zyl_check` or `zyl_is`. Notifications and
  // `closeOptions` remain, as they are effects, too.
  const changes = () => calls.filter(([name]) => !/^zyl_(?:get|check|is)/.test(name))
  return { services: services as unknown as ApplicationServices, calls, changes, dialogs: services.dialogs }
}

// The stub gives each test a fresh `open`, so calls from an earlier test aren't counted.
beforeEach(() => vi.stubGlobal('window', { open: vi.fn(), innerWidth: 390 }))
afterEach(() => vi.unstubAllGlobals())

const cellInfo = (type: number, isLocked = false) => ({
  zyl_getSelectionType: () => type,
  zyl_getLocked: () => isLocked,
})

describe('cell actions call the commands of the editor', () => {
  const { RangeCells, RangeCol } = c_oZylSelectionType
  // Each row has an action, the type of the selection and the one expected command. The type
  // matters for hiding and showing: with columns selected the command gets 'columns', with plain
  // cells 'rows'.
  test.each([
    ['onAutofitColumnWidth', RangeCells, ['zyl_autofitLines', 'columns']],
    ['onAutofitRowHeight', RangeCells, ['zyl_autofitLines', 'rows']],
    ['onUnmergeCells', RangeCells, ['zyl_mergeCells', 0]],
    ['onInsertRowAbove', RangeCells, ['zyl_insertLines', 'rows']],
    ['onInsertColumnLeft', RangeCells, ['zyl_insertLines', 'columns']],
    ['onDeleteRow', RangeCells, ['zyl_deleteLines', 'rows']],
    ['onDeleteColumn', RangeCells, ['zyl_deleteLines', 'columns']],
    ['onHideRowColumn', RangeCol, ['zyl_setLinesHidden', 'columns', true]],
    ['onShowRowColumn', RangeCells, ['zyl_setLinesHidden', 'rows', false]],
    ['onWrapText', RangeCells, ['zyl_setCellProperty', 'wrap', true]],
    ['onUnwrapText', RangeCells, ['zyl_setCellProperty', 'wrap', false]],
  ] as const)('%s', (name, type, call) => {
    const { services, changes } = startScreens({ zyl_getCellInfo: cellInfo(type) })
    cellOperations[name](services)
    // The list must be equal as a whole, so a second command would fail the test.
    expect(changes()).toEqual([call])
  })

  test('after an invalid row height the user is asked again, and the decimal separator of the language is accepted', async () => {
    const answers = { zyl_getRowHeight: 15, zyl_getDecimalSeparator: ',' }
    // The first two replies are refused: 'tall' is not a number, and 410 is too high. The third
    // has the comma that the editor reports as decimal separator and is read as 20.5.
    const { services, changes, dialogs } = startScreens(answers, ['tall', '410', '20,5'])
    cellOperations.onSetRowHeight(services)
    // The action is started without waiting for its result, so the test polls until the command
    // arrives.
    await vi.waitFor(() => expect(changes()).toEqual([['zyl_setRowHeight', 20.5]]))
    expect(dialogs.alert).toHaveBeenCalledTimes(2)
  })
})

describe('inserting', () => {
  test('the panel shows all tabs for a locked selection, even if the caller wants only some', () => {
    const { RangeChart, RangeCells } = c_oZylSelectionType
    const contextOf = (type: number, isLocked: boolean, panelOptions?: Parameters<typeof addContextOf>[1]) =>
      addContextOf({ zyl_getCellInfo: () => cellInfo(type, isLocked) as never }, panelOptions)
    // A selected chart leaves only images and shapes. For unlocked cells the caller's tab is used,
    // while for locked ones both the panels and the tab stay undefined.
    expect(contextOf(RangeChart, false).showPanels).toEqual(['image', 'shape'])
    expect(contextOf(RangeCells, false, { panels: ['function'], tab: 'function' }).activeTab).toBe('function')
    expect(contextOf(RangeCells, true, { panels: ['function'], tab: 'function' })).toEqual({
      isAddShapeHyperlink: false,
      showPanels: undefined,
      activeTab: undefined,
    })
  })

  test('inserting a chart while a chart is selected changes its type', () => {
    const changeType = vi.fn()
    const { RangeChart } = c_oZylSelectionType
    const { services, changes } = startScreens({
      zyl_getChartSettings: { changeType },
      zyl_getCellInfo: cellInfo(RangeChart),
    })
    onInsertChart(services, 7)
    // The new type goes to the settings of the selected chart, in one call with 7. The second list
    // is empty because reading the settings doesn't count as a change, so no command inserts
    // another chart.
    expect([changeType.mock.calls, changes()]).toEqual([[[7]], []])
  })
})

test('a sheet can be moved before any visible sheet, at a position that also counts hidden sheets', () => {
  const sheet = (name: string, index: number, hidden = false) => ({ name, index, hidden })
  const sheets = [sheet('A', 0), sheet('B', 1, true), sheet('C', 2)] as never
  // B is hidden and offers no place, but it still takes up position 1. C therefore has 2, not 1.
  expect(movePlaces({ sheets }).map(({ value }) => value)).toEqual([0, 2])
})

test('the list closes before the chosen value is entered into the cell', () => {
  const { services, calls } = startScreens()
  onChangeItemList(services, '=1', () => calls.push(['closed']))
  // The callback writes into the same list as the editor, which makes the order of closing and
  // entering visible.
  expect(calls).toEqual([['closed'], ['zyl_insertInCell', '=1', 0, false]])
  // If there is a second list, its entries become the values. Otherwise the first list provides
  // them.
  expect(dropdownItems(['A', 'B'], ['X', 'Y']).map(({ value }) => value)).toEqual(['X', 'Y'])
  expect(dropdownItems(['A', 'B']).map(({ value }) => value)).toEqual(['A', 'B'])
})

test.each(['RangeShapeText', 'RangeChartText'] as const)(
  'beside the cursor in a drawing (%s), the menu offers to paste text, and not to delete the drawing',
  type => {
    const { services } = startScreens({
      zyl_getCellInfo: { ...cellInfo(c_oZylSelectionType[type]), zyl_getHyperlink: () => undefined },
      zyl_getCommentsHere: [],
    })
    const stores = { storeAppOptions: { isEdit: true }, users: { isDisconnected: false } }
    const items = new SheetContextMenuController({ ...services, stores } as ApplicationServices).initMenuItems(
      () => true,
    )
    // The comparison covers the whole menu, so an item for deleting would make it fail.
    expect(items.map(({ event }) => event)).toEqual(['paste', 'editDrawing'])
  },
)

describe('links', () => {
  test('an address that is neither web nor mail is shown unchanged, and opened only if the user agrees', async () => {
    const { services, dialogs } = startScreens({ zyl_getUrlType: 0 }, [0, 1])
    const menu = new SheetContextMenuController(services)
    // The address contains `$&` and `$'`, which `String.replace` expands in a replacement text.
    // The warning must show them as they are.
    await menu.openLink("tel:$&$'")
    // Matching the whole list of calls also shows that there was exactly one question up to here.
    expect(dialogs.ask.mock.calls).toMatchObject([[{ text: expect.stringContaining(" tel:$&$' ") }]])
    await menu.openLink('blob:x')
    // Checked after both links: neither has opened a window, and there was one alert in total.
    expect(window.open).not.toHaveBeenCalled()
    expect(dialogs.alert).toHaveBeenCalledOnce()
  })

  test('a link to another sheet activates that sheet only if it is visible', () => {
    const link = { zyl_getType: () => c_oZylHyperlinkType.RangeLink, zyl_getSheet: () => 'B' }
    const follow = (activeSheet: number, hidden = false) => {
      // The store is shared by the whole module, so each run sets both sheets again. Otherwise
      // `hidden` from an earlier run would remain.
      storeWorksheets.resetSheets([
        { id: 'a', name: 'A', index: 0, hidden: false },
        { id: 'b', name: 'B', index: 1, hidden },
      ])
      const { services, changes } = startScreens({
        zyl_getCellInfo: { zyl_getHyperlink: () => link },
        zyl_getActiveWorksheetIndex: activeSheet,
      })
      new SheetContextMenuController(services).onMenuItemClick('openlink')
      return changes()
    }
    // The range is set in all three cases. Sheet 1 is activated only in the first, because it is
    // already active in the second and hidden in the third.
    expect(follow(0)).toEqual([
      ['zyl_setWorksheetRange', link],
      ['sheet:active', 1],
    ])
    expect(follow(1)).toEqual([['zyl_setWorksheetRange', link]])
    expect(follow(0, true)).toEqual([['zyl_setWorksheetRange', link]])
  })
})
