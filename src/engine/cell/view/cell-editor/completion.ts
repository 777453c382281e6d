/** Completes the typed text with words from the same column. */
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import type { CellTextEditor } from './cell-text-editor'

/** Largest distance from the cell, in rows, at which the column is searched for words. */
const mostRows = 5000
/** Length of the longest text that is used as a completion. Longer ones are sentences that nobody types twice. */
const longestWord = 255

/** Texts of the edited column, by the options of the open editor. Keys are in lower case. */
const wordLists = new WeakMap<object, ReadonlyMap<string, string>>()

/**
 * Returns the only word of the column that begins with `text`, ignoring case. Undefined if there is none, or more than
 * one.
 */
export function findCompletion(editor: CellTextEditor, text: string): string | undefined {
  const { options } = editor
  if (!options?.cell) return undefined
  let words = wordLists.get(options)
  if (!words) wordLists.set(options, (words = collectWords(options.cell)))
  const prefix = text.toLowerCase()
  let found: string | undefined
  for (const [key, word] of words) {
    if (!key.startsWith(prefix)) continue
    if (found !== undefined) return undefined
    found = word
  }
  return found
}

function collectWords({ sheet, row, column }: NonNullable<NonNullable<CellTextEditor['options']>['cell']>) {
  const words = new Map<string, string>()
  const rows = new CellRectangle(column, Math.max(0, row - mostRows), column, row + mostRows)
  sheet.visitExistingByColumn(rows, ({ valueType, text, formula, row: at }) => {
    if (at === row || formula || valueType !== CellValueType.String || !text || text.length > longestWord) return
    if (!text.includes('\n')) words.set(text.toLowerCase(), text)
  })
  return words
}
