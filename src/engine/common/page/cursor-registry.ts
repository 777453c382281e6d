import { onResetEngine } from '../base/reset-engine'

/** Mouse cursor with its own picture. */
interface PictureCursor {
  readonly address: string
  /** Horizontal position in the picture that marks the pointer position, in pixels. */
  readonly x: number
  /** Vertical position in the picture that marks the pointer position, in pixels. */
  readonly y: number
  /** Standard cursor for browsers that can't show the picture. */
  readonly plain: string
}

/**
 * Values of the CSS property "cursor" by the engine's own names. Names that are not registered are those of browsers.
 */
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
