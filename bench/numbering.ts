/**
 * Measures list numbers. They are counted from the start of a document after it was opened, and for every list that
 * changes.
 */
import { CListDefinition, CListDefinitionProps } from '../src/engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../src/engine/word/text/numbering/list-instance'
import { CListLevel } from '../src/engine/word/text/numbering/list-level'
import { formatListNumber } from '../src/engine/word/text/numbering/list-number-text'
import { overrideLevel } from '../src/engine/word/text/numbering/numbering-changes'
import { CListNumberingCalc, type ParagraphNumbers } from '../src/engine/word/text/numbering/numbering-calc'
import { NumberingFormat } from '../src/engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../src/engine/word/text/numbering/numbering-table'
import { listRef } from '../src/engine/word/text/props/list-ref'

const count = 100_000

/**
 * Builds lists that share one definition with a single level, and gives each list its own override
 * of level 0 to start at 1. Both calls of this function therefore exercise lists with overrides.
 * The definition must be in the table before the lists, because they refer to it by id.
 */
function createLists(number: number): readonly CListInstance[] {
  const table = new CNumberingTable()
  const definition = new CListDefinition(new CListDefinitionProps({ Levels: [new CListLevel({ Start: 1 })] }))
  table.add(definition)
  return Array.from({ length: number }, () => {
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    table.add(list)
    overrideLevel(list, 0, { Start: 1 })
    return list
  })
}

/**
 * With one list, the paragraphs go through levels 0 to 8, so paragraph 10 has level 1. With 20,000
 * lists they stay on level 0 and take turns: paragraph 20,003 belongs to list 3, and each list
 * gets five paragraphs.
 */
function measure(what: string, lists: readonly CListInstance[]): void {
  const paragraphs = Array.from({ length: count }, (_, i) => {
    const numPr = listRef(lists[i % lists.length]?.id ?? '', lists.length > 1 ? 0 : i % 9)
    return { numPr, numPrBefore: numPr, reviewInfo: undefined, isEmptySectionEnd: false }
  })
  // Holding on to the results keeps them on the heap until the second reading. The paragraphs are
  // created before the first reading and are not counted.
  const numbers: (ParagraphNumbers | undefined)[] = []
  const memory = process.memoryUsage().heapUsed
  const start = performance.now()
  const calc = new CListNumberingCalc(lists[0]!.collection!)
  for (const paragraph of paragraphs) numbers.push(calc.processParagraph(paragraph))
  const time = performance.now() - start
  const bytes = (process.memoryUsage().heapUsed - memory) / count
  console.log(`${what}: ${time.toFixed(0)} ms for ${numbers.length} paragraphs, ${bytes.toFixed(0)} bytes each`)
}

measure('numbering a list with nine levels', createLists(1))
measure('numbering many lists that start at 1', createLists(20_000))

const start = performance.now()
let length = 0
// The numbers run from 0 to 2999 and then repeat. Summing and printing the lengths makes use of
// each text, so the engine cannot drop the calls as dead code.
for (let i = 1; i <= count; i++) length += formatListNumber(i % 3000, NumberingFormat.upperRoman).length
console.log(`Roman numbers: ${(count / (performance.now() - start) / 1000).toFixed(1)} million a second (${length})`)
