import type { RendererBase } from './renderer-base'

/** Draws nothing, but for what the given members do. Values that are set can be read. */
export function silentRenderer(members: Readonly<Record<string, unknown>>): RendererBase {
  const known: Record<string, unknown> = {
    ...{ visibleArea: undefined, objectDrawer: undefined, purpose: {} },
    ...members,
  }
  const get = (_: object, name: string) => (name in known ? known[name] : () => {})
  const set = (_: object, name: string, value: unknown): boolean => {
    known[name] = value
    return true
  }
  return new Proxy({}, { get, set }) as RendererBase
}
