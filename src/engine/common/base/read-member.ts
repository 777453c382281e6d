/** Functions that read data from a host or a plugin. Nothing else checks the structure of such data. */

/** Returns the member at a path of names, or undefined if it doesn't exist. `value` can be anything. */
export function member(value: unknown, ...path: readonly string[]): unknown {
  let found = value
  for (const name of path) found = typeof found === 'object' && found ? Reflect.get(found, name) : undefined
  return found
}

export function textMember(value: unknown, ...path: readonly string[]): string | undefined {
  const found = member(value, ...path)
  return typeof found === 'string' ? found : undefined
}

export function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
