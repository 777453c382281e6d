import { onResetEngine } from '../base/reset-engine'

/** A cursor with a picture of its own; where browsers don't show it, they take the plain one. */
interface PictureCursor {
  readonly address: string
  /** The point of the picture that points, in pixels. */
  readonly x: number
  readonly y: number
  /** A name that every browser knows. */
  readonly plain: string
}

/** The values of the style "cursor" by the engine's own names. Names that are not registered are those of browsers. */
class CursorRegistry {
  private readonly values = new Map<string, string>()

  register(name: string, { address, x, y, plain }: PictureCursor): void {
    this.values.set(name, `url("${CSS.escape(address)}") ${x} ${y}, ${plain}`)
  }

  valueOf(name: string): string {
    return this.values.get(name) ?? name
  }

  clear(): void {
    this.values.clear()
  }
}

const cursorRegistry = new CursorRegistry()

export const cursorValue = (name: string): string => cursorRegistry.valueOf(name)

onResetEngine(() => cursorRegistry.clear())
