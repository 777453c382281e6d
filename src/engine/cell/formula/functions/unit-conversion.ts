import { errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { withoutNoise } from './decimal-rounding'
import { number, scalarFunction, text } from './scalar-function'
import { binaryPrefixes, decimalPrefixes, unitRows } from './unit-rows'

interface Unit {
  readonly quantity: string
  readonly factor: number
  /** Number that is added to a value in this unit before the value is multiplied by `factor`. */
  readonly offset: number
}

/** A conversion between two units: target = (source + `before`) × `factor` - `after`. */
interface UnitConversion {
  readonly before: number
  readonly factor: number
  readonly after: number
}

function readUnits(): ReadonlyMap<string, Unit> {
  const units = new Map<string, Unit>()
  const prefixed: (readonly [string, Unit])[] = []
  const pairs = decimalPrefixes.split(' ')
  const decimal = pairs.flatMap((prefix, i) => (i % 2 === 0 ? [[prefix, Number(pairs[i + 1])] as const] : []))
  const binary = binaryPrefixes.split(' ').map((prefix, i) => [prefix, 1024 ** (i + 1)] as const)
  for (const [quantity, rows] of Object.entries(unitRows)) {
    for (const row of rows.trim().split('\n')) {
      const [names = '', size = '', more = ''] = row.split(' ')
      const [, power = '1', prefixSign] = /^(\d?)([+*])$/.exec(more) ?? []
      const unit = { quantity, factor: Number(size), offset: prefixSign === undefined ? Number(more) : 0 }
      const prefixes = prefixSign === undefined ? [] : prefixSign === '*' ? [...decimal, ...binary] : decimal
      for (const name of names.split(',')) {
        units.set(name, unit)
        for (const [prefix, times] of prefixes) {
          prefixed.push([prefix + name, { ...unit, factor: unit.factor * times ** Number(power || 1) }])
        }
      }
    }
  }
  // Names without a prefix take precedence: "pc" means parsecs, not picocalories.
  for (const [name, unit] of prefixed) if (!units.has(name)) units.set(name, unit)
  return units
}

let knownUnits: ReadonlyMap<string, Unit> | undefined

/** Units by their names, which are case-sensitive. */
export const UnitTable = {
  get units(): ReadonlyMap<string, Unit> {
    return (knownUnits ??= readUnits())
  },
}

/** Returns the conversion, or undefined if a unit is unknown or the units measure different quantities. */
export function unitConversion(source: string, target: string): UnitConversion | undefined {
  const [from, to] = [UnitTable.units.get(source), UnitTable.units.get(target)]
  if (!from || !to || from.quantity !== to.quantity) return undefined
  return { before: from.offset, factor: from.factor / to.factor, after: to.offset }
}

registerFunctions('Engineering', [
  scalarFunction('CONVERT', [number, text, text], (value, source, target) => {
    const conversion = unitConversion(source, target)
    if (!conversion) return errorValue('na')
    if (source === target) return value
    return withoutNoise((value + conversion.before) * conversion.factor - conversion.after)
  }),
])
