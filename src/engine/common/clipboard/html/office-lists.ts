/**
 * Reads the lists that office programs write: CSS rules for each level, and paragraphs that name their list and level.
 */
import { createListDefinition } from '../../../word/document/list-presets'
import { parseLevelText } from '../../../word/text/numbering/level-text'
import type { CListDefinition } from '../../../word/text/numbering/list-definition'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import { clampLevel } from '../../../word/text/props/levels'
import type { CssRule } from './css-text-parser'

/** CSS declarations by level, counted from 1. Those at 0 are for all levels. */
type MsoListLevels = ReadonlyMap<number, ReadonlyMap<string, string>>

export function readMsoListLevels(
  rules: readonly CssRule[],
  keyword: string,
  listId: string,
): MsoListLevels | undefined {
  const levels = new Map<number, ReadonlyMap<string, string>>()
  const key = `${keyword} ${listId}`
  for (const { selector, declarations } of rules) {
    const rest = selector.startsWith(key) ? selector.slice(key.length) : undefined
    const [, level] = /^:level(\d+)/.exec(rest ?? '') ?? []
    if (rest !== '' && level === undefined) continue
    levels.set(Number(level ?? 0), new Map([...(levels.get(Number(level ?? 0)) ?? []), ...declarations]))
  }
  return levels.size > 0 ? levels : undefined
}

export interface OfficeListItem {
  readonly listId: string
  /** Name under which the text uses the list, such as "lfo1". The same list can be used several times. */
  readonly use: string | undefined
  /** Level of the item, counted from 0. */
  readonly level: number
}

/** Parses a value of `mso-list`, such as "l0 level2 lfo1". Returns undefined if it names no list. */
export function readOfficeListItem(value: string | undefined): OfficeListItem | undefined {
  const [, listId, level, use] = /^\s*(l\d+)\s+level(\d+)(?:\s+(lfo\d+))?/.exec(value ?? '') ?? []
  return listId === undefined ? undefined : { listId, level: clampLevel(Number(level) - 1), use }
}

/**
 * Returns whether a use of a list has rules of its own, which makes it a separate list with its own numbers, and the
 * rules that apply to it.
 */
export function rulesOfUse(
  rules: readonly CssRule[],
  { listId, use }: OfficeListItem,
): { readonly isSeparate: boolean; readonly rules: readonly CssRule[] } {
  const useOf = ({ selector }: CssRule): string | undefined => /\s(lfo\d+)$/.exec(selector)?.[1]
  const isSeparate =
    use !== undefined && rules.some(rule => rule.selector.startsWith(`@list ${listId}:`) && useOf(rule) === use)
  return { isSeparate, rules: rules.filter(rule => [undefined, use].includes(useOf(rule))) }
}

const formats: ReadonlyMap<string | undefined, NumberingFormat> = new Map([
  ['bullet', NumberingFormat.bullet],
  ['alpha-lower', NumberingFormat.lowerLetter],
  ['alpha-upper', NumberingFormat.upperLetter],
  ['roman-lower', NumberingFormat.lowerRoman],
  ['roman-upper', NumberingFormat.upperRoman],
])

/** Bullets by the characters that office programs write for them, most of which are meant for symbol fonts. */
const bulletSigns: ReadonlyMap<string | undefined, string> = new Map([
  ['\uf0b7', '•'],
  ['\uf0a7', '▪'],
  ['o', '◦'],
  ['·', '•'],
  ['§', '▪'],
  ['ü', '✓'],
])

/** Converts the levels of a list. Levels without a rule keep the usual numbering. */
export function definitionOfOfficeList(levels: MsoListLevels | undefined): CListDefinition {
  const definition = createListDefinition('1.')
  const props = definition.props.copy()
  props.Levels = props.Levels?.map((known, index) => {
    const rule = levels?.get(index + 1)
    if (!rule) return known
    const level = known.copy()
    const Format = formats.get(rule.get('mso-level-number-format')) ?? NumberingFormat.decimal
    const levelText = rule.get('mso-level-text')?.replace(/^["']|["']$/g, '')
    const text = levelText === undefined ? undefined : readCssText(levelText)
    const usual = Format === NumberingFormat.bullet ? '•' : `%${index + 1}.`
    const shown = Format === NumberingFormat.bullet ? (bulletSigns.get(text) ?? text ?? usual) : (text ?? usual)
    const start = Number(rule.get('mso-level-start-at') ?? 1)
    return Object.assign(level, {
      Format,
      LvlText: parseLevelText(shown, index),
      Start: Number.isInteger(start) ? start : 1,
    }).share()
  })
  definition.props = props.share()
  return definition
}

/**
 * Replaces the escapes of a CSS string: "\F0B7" is a character code, and any other character after a backslash is meant
 * literally.
 */
function readCssText(text: string): string {
  return text.replace(/\\([\da-f]{2,6}) ?|\\(.)/gi, (_, code?: string, sign?: string) =>
    code === undefined ? (sign ?? '') : String.fromCodePoint(Math.min(parseInt(code, 16), 0x10ffff)),
  )
}
