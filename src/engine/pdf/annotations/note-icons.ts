import type { PathPen } from '../../common/graphics/path-pen'

/** Names of the note icons in files. The index in this list is the number of an icon. */
export const noteIcons = [
  ...(['Check', 'Checkmark', 'Circle', 'Comment', 'Cross', 'CrossHairs', 'Help', 'Insert', 'Key'] as const),
  ...(['NewParagraph', 'Note', 'Paragraph', 'RightArrow', 'RightPointer', 'Star', 'UpArrow', 'UpLeftArrow'] as const),
] as const
type NoteIcon = (typeof noteIcons)[number]

/** Icon for an unknown name. */
export const defaultNoteIcon = noteIcons.indexOf('Note')

/** Width and height of an icon, in points. */
export const noteIconSize = 21

export interface IconPaths {
  /** Outline that is filled with the colour of the note and has a thin dark border. */
  readonly body?: string
  /** Dark lines above the body. */
  readonly lines?: string
}

const check = { body: 'M2 11 L5 8 L9 12 L16 3 L19 6 L9 18 Z' }
const sheet = 'M3 2 L18 2 L18 15 L14 19 L3 19 Z'

/** Paths with absolute coordinates in the square of the icon. */
const paths: Readonly<Record<NoteIcon, IconPaths>> = {
  Check: check,
  Checkmark: check,
  Circle: {
    body: 'M10.5 2 C15.2 2 19 5.8 19 10.5 C19 15.2 15.2 19 10.5 19 C5.8 19 2 15.2 2 10.5 C2 5.8 5.8 2 10.5 2 Z',
    lines: 'M10.5 6 C13 6 15 8 15 10.5 C15 13 13 15 10.5 15 C8 15 6 13 6 10.5 C6 8 8 6 10.5 6 Z',
  },
  Comment: {
    body: 'M2 3 L19 3 L19 14 L11 14 L7 19 L7 14 L2 14 Z',
    lines: 'M5 6.5 L16 6.5 M5 10.5 L13 10.5',
  },
  Cross: { body: 'M3 6 L6 3 L10.5 7.5 L15 3 L18 6 L13.5 10.5 L18 15 L15 18 L10.5 13.5 L6 18 L3 15 L7.5 10.5 Z' },
  CrossHairs: {
    body: 'M10.5 3 C14.6 3 18 6.4 18 10.5 C18 14.6 14.6 18 10.5 18 C6.4 18 3 14.6 3 10.5 C3 6.4 6.4 3 10.5 3 Z',
    lines: 'M10.5 1 L10.5 20 M1 10.5 L20 10.5',
  },
  Help: {
    body: 'M10.5 2 C15.2 2 19 5.8 19 10.5 C19 15.2 15.2 19 10.5 19 C5.8 19 2 15.2 2 10.5 C2 5.8 5.8 2 10.5 2 Z',
    lines: 'M7.5 8 C7.5 4 13.5 4 13.5 8 C13.5 10.5 10.5 10 10.5 13 M10.5 15 L10.5 16',
  },
  Insert: { body: 'M10.5 4 L18 17 L3 17 Z' },
  Key: {
    body: 'M7 4 C9.8 4 12 6.2 12 9 L19 9 L19 13 L16.5 13 L16.5 11.5 L11.4 11.5 C10.5 13 8.9 14 7 14 C4.2 14 2 11.8 2 9 C2 6.2 4.2 4 7 4 Z',
    lines: 'M6 9 L7 9',
  },
  NewParagraph: { body: 'M10.5 2 L17 10 L4 10 Z', lines: 'M5 18 L5 12 L9 18 L9 12 M12 18 L12 12 L16 12 L16 15 L12 15' },
  Note: { body: sheet, lines: 'M18 15 L14 15 L14 19 M6 6 L15 6 M6 9 L15 9 M6 12 L12 12' },
  Paragraph: { body: sheet, lines: 'M13 15 L13 5 L8.5 5 C5.5 5 5.5 10 8.5 10 L10 10 M10 5 L10 15' },
  RightArrow: { body: 'M2 8 L11 8 L11 3 L19 10.5 L11 18 L11 13 L2 13 Z' },
  RightPointer: { body: 'M3 3 L19 10.5 L3 18 L8 10.5 Z' },
  Star: { body: 'M10.5 1.5 L13 8 L20 8 L14.5 12 L16.5 19 L10.5 15 L4.5 19 L6.5 12 L1 8 L8 8 Z' },
  UpArrow: { body: 'M8 19 L8 10 L3 10 L10.5 2 L18 10 L13 10 L13 19 Z' },
  UpLeftArrow: { body: 'M3 3 L13 3 L10 6 L18 14 L14 18 L6 10 L3 13 Z' },
}

export function noteIconPaths(icon: number): IconPaths | undefined {
  const name = noteIcons[icon]
  return name && paths[name]
}

/** Draws the path of an icon with `pen`. */
export function traceIcon(path: string, pen: PathPen): void {
  for (const step of path.match(/[A-Z][^A-Z]*/g) ?? []) {
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = step.slice(1).trim().split(/\s+/).map(Number)
    if (step.startsWith('M')) pen.moveTo(a, b)
    else if (step.startsWith('L')) pen.lineTo(a, b)
    else if (step.startsWith('C')) pen.curveTo(a, b, c, d, e, f)
    else pen.closePath()
  }
}
