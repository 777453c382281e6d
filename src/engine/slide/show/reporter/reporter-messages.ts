import type { Point } from '../../../common/graphics/matrix-2d'

/** Stroke of a pen on a slide. Lengths are in mm, `opacity` is in percent. */
export interface InkStroke {
  /** Colour as "#rrggbb". */
  readonly color: string
  readonly size: number
  readonly opacity: number
  readonly points: readonly Point[]
}

/**
 * Step of the show. It is sent with the index of the slide that is shown afterwards.
 * For the black screen after the last slide, that is the number of slides.
 */
export type ShowStep = 'next' | 'previous' | 'go'

/** Message from the speaker's window. */
export type ReporterMessage =
  | { readonly reporter_command: 'ready' | 'resize' | 'play' | 'pause' | 'erase_all' | 'end' }
  | { readonly reporter_command: ShowStep; readonly slide: number }
  | { readonly reporter_command: 'on_mouse_down'; readonly x: number; readonly y: number; readonly page: number }
  | { readonly reporter_command: 'pointer'; readonly x?: number; readonly y?: number }
  | ({ readonly reporter_command: 'ink'; readonly slide: number } & InkStroke)
  | { readonly reporter_command: 'erase'; readonly slide: number; readonly index: number }

/** Message from the window with the slides. */
export type MainMessage = { readonly main_command: true } & (
  | { readonly document: string; readonly slide: number }
  | { readonly on_mouse_down: true; readonly x: number; readonly y: number; readonly page: number }
  | { readonly mouseUp: true; readonly isMainMouseDown: boolean }
  | { readonly resize: true }
  | { readonly key: number }
  | { readonly end: true }
)

/** Received message whose fields have not been checked yet. */
export class ReceivedMessage {
  private readonly fields: ReadonlyMap<string, unknown>

  private constructor(fields: ReadonlyMap<string, unknown>) {
    this.fields = fields
  }

  /** Parses a message. Returns undefined if `data` isn't the JSON text of an object. */
  static read(data: unknown): ReceivedMessage | undefined {
    if (typeof data !== 'string') return undefined
    try {
      const value: unknown = JSON.parse(data)
      const isObject = typeof value === 'object' && value !== null && !Array.isArray(value)
      return isObject ? new ReceivedMessage(new Map(Object.entries(value))) : undefined
    } catch {
      return undefined
    }
  }

  text(name: string): string | undefined {
    const value = this.fields.get(name)
    return typeof value === 'string' ? value : undefined
  }

  is(name: string): boolean {
    return this.fields.get(name) === true
  }

  /** Returns a number in the message, or undefined if it is missing or not from 0 to `most`. */
  number(name: string, most: number): number | undefined {
    const value = this.fields.get(name)
    return isWithin(value, most) ? value : undefined
  }

  point(most: number): Point | undefined {
    const [x, y] = [this.number('x', most), this.number('y', most)]
    return x === undefined || y === undefined ? undefined : { x, y }
  }

  get stroke(): InkStroke | undefined {
    const [color = '', size, opacity] = [this.text('color'), this.number('size', 100), this.number('opacity', 100)]
    const list = this.fields.get('points')
    if (!/^#[\da-f]{6}$/i.test(color) || size === undefined || opacity === undefined) return undefined
    if (!Array.isArray(list) || list.length === 0 || list.length > mostPoints) return undefined
    const points = list.flatMap((point: unknown) => {
      const { x, y } = (point ?? {}) as Partial<Point>
      return isWithin(x, longest, -longest) && isWithin(y, longest, -longest) ? [{ x, y }] : []
    })
    return points.length === list.length ? { color, size, opacity, points } : undefined
  }
}

/** Largest coordinate of a stroke, in mm. Slides are smaller. */
const longest = 10_000
const mostPoints = 100_000

function isWithin(value: unknown, most: number, least = 0): value is number {
  return typeof value === 'number' && value >= least && value <= most
}
