import { isSwitch, quoteArgument, readToken, type InstructionReader } from './field-instruction'

/** Kinds of information that a reference can show about its target. Screens and scripts use the same numbers. */
export const RefKind = {
  Text: 0,
  PageNumber: 1,
  /** Number in the list, without the levels that the reference and its target have in common. */
  ParagraphNumber: 2,
  OwnParagraphNumber: 3,
  FullParagraphNumber: 4,
  AboveBelow: 5,
  CaptionLabel: 6,
  CaptionText: 7,
  NoteNumber: 8,
  FormattedNoteNumber: 9,
} as const
export type RefKind = (typeof RefKind)[keyof typeof RefKind]

interface RefInstruction {
  bookmark: string
  /** Formats of the result. */
  readonly formats: string[]
  /** Text between the numbers of the levels. */
  separator: string | undefined
  isHyperlink: boolean
  paragraphNumber: 'own' | 'full' | 'relative' | undefined
  withAboveBelow: boolean
}

/** Parses everything after the keyword. Without `bookmark`, the name of the bookmark is read from the text too. */
export function parseRefInstruction(reader: InstructionReader, bookmark = ''): RefInstruction {
  const ref: RefInstruction = {
    bookmark,
    formats: [],
    separator: undefined,
    isHyperlink: false,
    paragraphNumber: undefined,
    withAboveBelow: false,
  }
  let hasToken = readToken(reader)
  const readArguments = (): string[] => {
    const args: string[] = []
    while ((hasToken = readToken(reader)) && !isSwitch(reader)) args.push(reader.token)
    return args
  }
  while (hasToken) {
    if (!isSwitch(reader)) {
      ref.bookmark ||= reader.token
      hasToken = readToken(reader)
      continue
    }
    const name = reader.token[1]?.toLowerCase()
    if (name === '*') {
      ref.formats.push(...readArguments())
      continue
    }
    if (name === 'd') {
      ref.separator = readArguments().find(text => text !== '')
      continue
    }
    if (name === 'h') ref.isHyperlink = true
    else if (name === 'p') ref.withAboveBelow = true
    else if (name === 'n') ref.paragraphNumber = 'own'
    else if (name === 'w') ref.paragraphNumber = 'full'
    else if (name === 'r') ref.paragraphNumber = 'relative'
    hasToken = readToken(reader)
  }
  return ref
}

const kindSwitches: ReadonlyMap<number, string> = new Map([
  [RefKind.ParagraphNumber, ' \\r'],
  [RefKind.OwnParagraphNumber, ' \\n'],
  [RefKind.FullParagraphNumber, ' \\w'],
  [RefKind.AboveBelow, ' \\p'],
])

/**
 * Returns the instruction of a reference to a bookmark. Undefined without the name of a bookmark, and "" for references
 * to notes and unknown kinds.
 */
export function buildRefInstruction(
  bookmark: unknown,
  kind: number,
  isHyperlink = false,
  withAboveBelow = false,
  separator?: string,
): string | undefined {
  if (typeof bookmark !== 'string' || bookmark === '') return undefined
  const switches =
    (isHyperlink ? ' \\h' : '') +
    (withAboveBelow && kind !== RefKind.AboveBelow ? ' \\p' : '') +
    (separator ? ` \\d ${/\s/.test(separator) ? quoteArgument(separator) : separator}` : '')
  if (kind === RefKind.PageNumber) return ` PAGEREF ${bookmark}${switches}`
  const ofKind = kindSwitches.get(kind)
  const isKnown =
    ofKind !== undefined || [RefKind.Text, RefKind.CaptionLabel, RefKind.CaptionText].some(k => k === kind)
  return isKnown ? ` REF ${bookmark}${ofKind ?? ''} ${switches}` : ''
}
