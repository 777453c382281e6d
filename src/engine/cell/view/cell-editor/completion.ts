/** Words that stand in the column already complete what is typed. */
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import type { CellTextEditor } from './cell-text-editor'

/** So far above and below the cell words are looked for. */
const mostRows = 5000
/** Longer ones are sentences that nobody types twice. */
const longestWord = 255

/** The texts of one editor's column, each once, in lower case with how they are written. */
const wordLists = new WeakMap<object, ReadonlyMap<string, string>>()

/** The only word that begins with the text, in any case. */
export function findCompletion(editor: CellTextEditor, text: string): string | undefined {
  const { options } = editor
  if (!options?.cell) return undefined
  let words = wordLists.get(options)
  if (!words) wordLists.set(options, (words = collectWords(options.cell)))
  const wanted = text.toLowerCase()
  let found: string | undefined
  for (const [key, word] of words) {
    if (!key.startsWith(wanted)) continue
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
