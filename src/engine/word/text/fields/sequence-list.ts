import { translate } from '../../../common/base/translate'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { headingChanges } from '../paragraph/paragraph-changes'
import { outermostParagraph } from '../run/drawn-texts'
import type { FieldDocument } from './field-document'
import type { TextField } from './field-manager'
import { isFieldRemoved } from './field-removal'
import { FieldKind } from './instruction-rows'
import { formatFieldNumber } from './result-formats'

/** Numbers that the fields of one sequence show, such as those in the captions of figures. */
export class SequenceList {
  private readonly numbers = new Map<TextField, number>()
  private readonly state: readonly unknown[]
  private readonly paragraphs: readonly CParagraph[]

  /**
   * Counts the fields of a sequence. `fields` are all fields of the document in reading order, and `identifier` is in
   * lower case.
   */
  constructor(paragraphs: readonly CParagraph[], fields: readonly TextField[], identifier: string) {
    this.paragraphs = paragraphs
    this.state = this.currentState()
    const members = fields.filter(
      ({ instruction: { kind, args } }) => kind === FieldKind.Seq && args[0]?.toLowerCase() === identifier,
    )
    this.count(members)
  }

  /** Returns the number of a field, or undefined if it is outside the main text. */
  getNumber(field: TextField): number | undefined {
    return this.numbers.get(field)
  }

  /** Whether the numbers are still valid. They aren't if headings or styles have changed. */
  isCurrent(): boolean {
    return this.currentState().every((part, i) => part === this.state[i])
  }

  private currentState(): readonly unknown[] {
    const [first] = this.paragraphs
    return [headingChanges.count, first && surroundingsOf(first).styles.changeCount]
  }

  private count(members: readonly TextField[]): void {
    /**
     * Number of fields since the last heading of level i or above, at index i from 1 on. Index 0 contains the number in
     * the whole text.
     */
    const counts: number[] = Array.from({ length: 10 }, () => 0)
    const restartsAtHeadings = members.some(({ instruction }) => instruction.has('s'))
    const inText = new Set(this.paragraphs)
    let next = 0
    let passed: CParagraph | undefined
    for (const field of members) {
      const { instruction } = field
      const paragraph = field.paragraph && outermostParagraph(field.paragraph)
      if (!paragraph || !inText.has(paragraph)) continue
      while (restartsAtHeadings && passed !== paragraph && next < this.paragraphs.length) {
        passed = this.paragraphs[next++]
        const level = passed && compiledProps(passed).ParaPr.outlineLevel
        if (level !== undefined) counts.fill(0, level + 1)
      }
      const restart = Math.min(Number.parseInt(instruction.argumentOf('s') ?? '0', 10) || 0, 9)
      const reset = resetValue(field)
      // Fields that are marked as removed show a number, but later ones don't count them.
      const reached = isFieldRemoved(field) ? [...counts] : counts
      if (reset !== undefined) reached.fill(reset)
      else if (!instruction.has('c')) reached.forEach((count, i) => (reached[i] = count + 1))
      this.numbers.set(field, reached[restart] ?? 0)
    }
  }
}

/** Returns the number at which the field restarts the sequence: the first digits in the switch "r". */
function resetValue({ instruction }: TextField): number | undefined {
  const [digits] = /\d+/.exec(instruction.argumentOf('r') ?? '') ?? []
  return digits === undefined ? undefined : Number.parseInt(digits, 10)
}

/** Returns the number of a caption, or "" if the field hides it. Outside the main text, returns an error message. */
export function calcSeqResult(field: TextField, document: FieldDocument): string {
  const { paragraph, instruction } = field
  if (!paragraph) return ''
  const noNumber = translate('Error! Main Document Only.')
  if (document.getPart(paragraph).kind !== 'body') return noNumber
  const formats = instruction.argumentsOf('*')
  if (instruction.has('h') && formats.length === 0) return ''
  const number = resetValue(field) ?? document.fields.getSequence(instruction.args[0] ?? '').getNumber(field)
  return number === undefined ? noNumber : formatFieldNumber(number, formats)
}
