/** Menu with the commands for a sheet of the workbook. */
import { observable, runInAction } from 'mobx'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { spreadsheetOf } from './controller/spreadsheet'
import { storeWorksheets } from './stores/worksheets'

/** Index of the sheet for which the user is choosing a new place. */
export const movedSheet = observable.box<number | undefined>(undefined)

/**
 * Offers the commands that suit the sheet at `index` and runs the chosen one. The promise settles
 * once the command has started, not when a dialog opened by that command is answered.
 */
export async function openSheetMenu(services: ApplicationServices, index: number): Promise<void> {
  const { dialogs, translation } = services
  const text = (name: string) => translation.t(`Statusbar.${name}`)
  const { visibleSheets, sheets } = storeWorksheets
  // Hidden sheets don't count: with three sheets, two of them hidden, this is true, and moving,
  // deleting and hiding are not offered.
  const isLast = visibleSheets.length < 2
  const hidden = sheets.filter(sheet => sheet.hidden)
  const editor = spreadsheetOf(services)
  // An entry without a third value is always offered, through the default in the filter below.
  const actions: readonly (readonly [name: string, act: () => void, isOffered?: boolean])[] = [
    ['textRenameSheet', () => void renameSheet(services, index)],
    ['textDuplicate', () => editor?.zyl_copyWorksheet(index)],
    ['textMove', () => runInAction(() => movedSheet.set(index)), !isLast],
    ['textDelete', () => void deleteSheet(services, index), !isLast],
    ['textHide', () => editor?.zyl_setWorksheetHidden(index, true), !isLast],
    ['textUnhide', () => void showHiddenSheet(services), hidden.length > 0],
  ]
  // The menu and the lookup of the answer share this filtered list, so that positions agree. With
  // one visible sheet and none hidden, it holds renaming and duplicating, and position 1
  // duplicates.
  const offered = actions.filter(([, , isOffered = true]) => isOffered)
  const answer = await dialogs.chooseAction([
    offered.map(([name]) => ({ text: text(name) })),
    [{ text: text('textCancel'), isBold: true }],
  ])
  // The answer is a pair of group and position. Group 1 is the cancel button, so only group 0 runs
  // a command.
  if (answer?.[0] === 0) offered[answer[1]]?.[1]()
}

async function renameSheet(services: ApplicationServices, index: number): Promise<void> {
  const { dialogs, translation } = services
  const text = (name: string) => translation.t(`Statusbar.${name}`)
  const name = await dialogs.askText({
    title: text('textRenameSheet'),
    text: storeWorksheets.sheets[index]?.name ?? '',
    cancelText: text('textCancel'),
    confirmText: text('textOk'),
  })
  // Only undefined stops the renaming here; other answers go to the editor as entered.
  if (name !== undefined) spreadsheetOf(services)?.zyl_renameWorksheet(index, name)
}

/** Deletes a sheet. Asks the user first, unless the sheet is empty. */
async function deleteSheet(services: ApplicationServices, index: number): Promise<void> {
  const { dialogs, translation } = services
  const text = (name: string) => translation.t(`Statusbar.${name}`)
  const editor = spreadsheetOf(services)
  // Only a definite yes from the editor skips the question.
  if (!editor?.zyl_isWorksheetEmpty(index)) {
    const answer = await dialogs.ask({
      title: text('notcriticalErrorTitle'),
      text: text('textWarnDeleteSheet'),
      answers: [{ text: text('textCancel') }, { text: text('textDelete'), isBold: true }],
    })
    // Answer 1 is the delete button; cancelling gives 0 and ends here.
    if (answer !== 1) return
  }
  editor?.zyl_deleteWorksheet(index)
}

async function showHiddenSheet(services: ApplicationServices): Promise<void> {
  const { dialogs, translation } = services
  // Taken once before the menu opens, so that the answer still fits the list if the store changes
  // meanwhile.
  const hidden = storeWorksheets.sheets.filter(sheet => sheet.hidden)
  const answer = await dialogs.chooseAction([
    hidden.map(({ name }) => ({ text: name })),
    [{ text: translation.t('Statusbar.textCancel'), isBold: true }],
  ])
  // The position in the menu is not the index of the sheet. If the sheets with indexes 1 and 3 are
  // hidden, position 1 stands for index 3.
  const chosen = answer?.[0] === 0 ? hidden[answer[1]] : undefined
  if (chosen) spreadsheetOf(services)?.zyl_setWorksheetHidden(chosen.index, false)
}
