import type { RendererBase } from './renderer-base'

/** Draws nothing, but for what the given members do. */
export function silentRenderer(members: Readonly<Record<string, unknown>>): RendererBase {
  const known: Readonly<Record<string, unknown>> = {
    ...{ visibleArea: undefined, objectDrawer: undefined, purpose: {} },
    ...members,
  }
  const get = (_: object, name: string) => (name in known ? known[name] : () => {})
  return new Proxy({}, { get }) as RendererBase
}
