import { CSimpleField } from '../containers/simple-field'
import { correctContent } from '../paragraph/content-correction'
import { runsOf } from '../paragraph/paragraph-content'
import type { TextPlace } from '../cursor/text-walk'
import { removeStretches } from '../revisions/run-revisions'
import { runElements } from '../run/run-changes'
import { removeItems } from '../run/run-content'
import type { CFieldCharGroup } from './complex-field'
import { instructionElements, type CFieldChar } from './field-char'
import { currentDocument } from './field-document'
import type { TextField } from './field-manager'
import { placeOf, shellOf, signsBetween } from './field-removal'

type FieldPart = 'field' | 'instruction' | 'result'

/** Selects a field, its instruction or its result. Returns false if the field has no such part. */
export function selectFieldPart(field: TextField, part: FieldPart): boolean {
  const [start, end] = field instanceof CSimpleField ? edgesOfSimple(field, part) : edgesOf(field, part)
  if (!start || !end || !currentDocument) return false
  currentDocument.selectRange(start, end)
  return true
}

type Edges = readonly [start: TextPlace | undefined, end: TextPlace | undefined]

function edgesOf({ begin, separator, end }: CFieldCharGroup, part: FieldPart): Edges {
  if (part === 'field') return [placeOf(begin), behind(end)]
  return part === 'instruction' ? [behind(begin), before(separator ?? end)] : [behind(separator), before(end)]
}

function edgesOfSimple(field: CSimpleField, part: FieldPart): Edges {
  const runs = part === 'instruction' ? [] : [...runsOf(field)]
  const [first, last] = [runs[0], runs.at(-1)]
  return [first && { run: first, position: 0 }, last && { run: last, position: last.elements.length }]
}

function before(character: CFieldChar | undefined): TextPlace | undefined {
  return character && placeOf(character)
}

function behind(character: CFieldChar | undefined): TextPlace | undefined {
  const place = before(character)
  return place && { run: place.run, position: place.position + 1 }
}

/**
 * Replaces the instruction. The new one has the formatting of the field's first character. The result stays until the
 * field is updated.
 */
export function setInstruction(field: CFieldCharGroup, text: string): void {
  const { begin, separator, end } = field
  const start = behind(begin)
  if (!start || !end || field.instructionText === text) return
  const last = separator ?? end
  const old = signsBetween(begin, last).filter(({ run, position }) => {
    const element = run.elements[position]
    return element !== begin && element !== last
  })
  for (const { run, position } of old.toReversed()) removeItems(run, position, 1)
  runElements.insert(start.run, start.position, instructionElements(text))
  if (field.paragraph) correctContent(field.paragraph)
}

/**
 * Turns the result of a field into ordinary text. A field that doesn't show its stored result, such as a page number,
 * is removed completely.
 */
export function removeFieldCode(field: CFieldCharGroup): void {
  const paragraphs = new Set([field.paragraph, field.end?.run?.paragraph])
  removeStretches(shellOf(field))
  for (const paragraph of paragraphs) if (paragraph) correctContent(paragraph)
}
