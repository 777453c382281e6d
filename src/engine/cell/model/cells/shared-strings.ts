import { joinKeys } from '../../format/style-record'
import type { TextRun } from './cell-access'

/** What a cell with text shows: plain text, or runs with fonts of their own. It is shared and never changes. */
export type SharedText = string | readonly TextRun[]

/** The texts of a workbook's cells, numbered from 1. A text keeps its number for good: cells and undo hold it. */
export class SharedStrings {
  private readonly texts: SharedText[] = []
  private readonly idsOfTexts = new Map<string, number>()
  private readonly idsOfRuns = new Map<string, number>()

  get count(): number {
    return this.texts.length
  }

  /** Some text has several fonts. */
  get hasRuns(): boolean {
    return this.idsOfRuns.size > 0
  }

  get(id: number): SharedText | undefined {
    return this.texts[id - 1]
  }

  /** The number of an equal text, or of equal runs with equal fonts; a new one when there is none. */
  intern(text: SharedText): number {
    const id = typeof text === 'string' ? this.idsOfTexts.get(text) : this.idsOfRuns.get(keyOfRuns(text))
    return id ?? this.append(text)
  }

  /** Takes the next number even if an equal text has one already: cells in a file name their texts by place. */
  append(text: SharedText): number {
    const id = this.texts.push(text)
    if (typeof text === 'string') setOnce(this.idsOfTexts, text, id)
    else setOnce(this.idsOfRuns, keyOfRuns(text), id)
    return id
  }
}

function setOnce(ids: Map<string, number>, key: string, id: number): void {
  if (!ids.has(key)) ids.set(key, id)
}

function keyOfRuns(runs: readonly TextRun[]): string {
  return joinKeys(runs.flatMap(({ text, font }) => [text, font]))
}
