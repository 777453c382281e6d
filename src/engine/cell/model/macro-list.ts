/** Macros of a workbook in the form that the user interface exchanges: an object or its JSON text. */

interface Macro {
  readonly name?: unknown
}

interface MacroList {
  readonly macrosArray?: readonly Macro[]
}

type MacroSource = string | MacroList | undefined

/**
 * Returns the workbook's own macros, followed by the given ones whose names are not taken. Macros without a name are
 * left out. If one of the lists is missing or can't be read, the other is returned unchanged.
 */
export function mergeMacros(ownMacros: MacroSource, givenMacros: MacroSource): MacroList | undefined {
  const ownList = readMacros(ownMacros)
  const givenList = readMacros(givenMacros)
  if (!ownList || !givenList) return ownList ?? givenList
  const macros = namedMacros(ownList)
  const names = new Set(macros.map(({ name }) => name))
  for (const macro of namedMacros(givenList)) {
    if (!names.has(macro.name)) macros.push(macro)
    names.add(macro.name)
  }
  return { macrosArray: macros }
}

export function mergeMacroTexts(ownMacros: MacroSource, givenMacros: MacroSource): string | undefined {
  const merged = mergeMacros(ownMacros, givenMacros)
  return merged && JSON.stringify(merged)
}

function readMacros(source: MacroSource): MacroList | undefined {
  if (typeof source !== 'string') return source
  try {
    const parsed: unknown = JSON.parse(source)
    return typeof parsed === 'object' && parsed !== null && !Array.isArray(parsed) ? parsed : undefined
  } catch {
    return undefined
  }
}

function namedMacros({ macrosArray }: MacroList): Macro[] {
  if (!Array.isArray(macrosArray)) return []
  return macrosArray.filter((macro: unknown) => {
    return typeof macro === 'object' && macro !== null && 'name' in macro && Boolean(macro.name)
  })
}
