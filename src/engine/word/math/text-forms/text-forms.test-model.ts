import { isTextRun } from '../../text/cursor/content-pos'
import type { ParagraphItem } from '../../text/item-contract'
import { MathKind } from '../math-kinds'
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { textOfMathElement } from '../text/math-elements'

const names = Object.fromEntries(Object.entries(MathKind).map(([name, kind]) => [kind, name])) as Record<number, string>

/** Describes the content of a slot: text, and objects with their properties, such as "Fraction{NoBar}[a; b]". */
export function describeSlot({ content }: Pick<CMathSlot, 'content'>): string {
  return content.map(describeItem).join('')
}

function describeItem(item: ParagraphItem): string {
  if (isTextRun(item)) return item.elements.map(textOfMathElement).join('')
  if (!isObject(item)) return `<${item.itemKind}>`
  const propValues = item.props.toObject()
  const props = Object.entries(propValues).flatMap(([name, value]) => describeProp(name, value) ?? [])
  // A brace is beside the text, but an arrow with text is itself in the line.
  if ('base' in propValues && propValues['base'] === propValues['side']) props.push('onLine')
  const slots = item.arguments.map(describeSlot).join('; ')
  return `${names[item.kind]}${props.length > 0 ? `{${props.join(' ')}}` : ''}[${slots}]`
}

/** Describes a property, or returns undefined for a usual value. */
function describeProp(name: string, value: unknown): string | undefined {
  if (name === 'shows') return value === false ? 'hidden' : undefined
  if (value === true)
    return name.startsWith('hides') && (name === 'hidesLower' || name === 'hidesUpper') ? undefined : name
  if (['sign', 'begin', 'end', 'separator'].includes(name)) {
    return typeof value === 'number' && value > 0 ? String.fromCodePoint(value) : '.'
  }
  const usual = ['Bar', 'Sub', 'Post', 'WithoutDegree', 'Lower', 'Bottom']
  return typeof value === 'string' && name !== 'base' && !usual.includes(value) ? value : undefined
}
