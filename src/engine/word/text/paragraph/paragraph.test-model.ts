import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { RunElementKind } from '../item-contract'
import { addText } from '../run/run-content'
import { CTextRun } from '../run/text-run'
import { isTextRun } from './content-pos'
import { CParagraph } from './paragraph'

interface Mark {
  readonly item: number
  readonly position: number
}

/**
 * A paragraph for tests, written as its text. `|` is the cursor. `[` and `]` enclose the selection, which was made
 * backwards when the cursor stands in front of it. `/` is the border between two runs, `¶` the paragraph's end mark where
 * it is selected: `one |[two]/ three`.
 */
export function textParagraph(notation: string, options: { readonly isInDocument?: boolean } = {}): CParagraph {
  const paragraph = new CParagraph(undefined, options)
  const marks = new Map<string, Mark>()
  const parts = notation.replace('¶', '/¶').split('/')
  runWithoutHistory(() =>
    parts.forEach((part, item) => {
      const isEndMark = part.startsWith('¶')
      const run = isEndMark ? undefined : new CTextRun(paragraph)
      for (const piece of part.split(/([|[\]])/)) {
        if (/^[|[\]]$/.test(piece)) marks.set(piece, { item, position: run?.elements.length ?? 1 })
        else if (run) addText(run, piece)
      }
      if (!run) return
      paragraph.adopt(run)
      paragraph.content.splice(item, 0, run)
      run.cursor = 0
    }),
  )
  const first = marks.get('[')
  const last = marks.get(']')
  const isBackwards = notation.indexOf('|') >= 0 && notation.indexOf('|') < notation.indexOf('[')
  if (first && last) selectBetween(paragraph, first, last, isBackwards)
  const cursor = marks.get('|') ?? (isBackwards ? first : last)
  if (cursor) {
    paragraph.cursor.index = cursor.item
    const run = paragraph.content[cursor.item]
    if (run && isTextRun(run)) run.cursor = cursor.position
  }
  return paragraph
}

function selectBetween({ content, selection }: CParagraph, first: Mark, last: Mark, isBackwards: boolean): void {
  selection.isUsed = true
  selection.start = isBackwards ? last.item : first.item
  selection.end = isBackwards ? first.item : last.item
  for (let item = first.item; item <= last.item; item++) {
    const run = content[item]
    if (!run || !isTextRun(run)) continue
    const start = item === first.item ? first.position : 0
    const end = item === last.item ? last.position : run.elements.length
    if (isBackwards) run.select(end, start)
    else run.select(start, end)
  }
}

/** The paragraph as `textParagraph` takes it. What is no text stands as its kind: `<hyperlink>`. */
export function describe(paragraph: CParagraph, { withRuns = false } = {}): string {
  const parts = paragraph.content.map((item, index) =>
    isTextRun(item) ? describeRun(paragraph, item, index) : `<${item.itemKind}>`,
  )
  if (parts.at(-1) === '') parts.pop()
  return parts.join(withRuns ? '/' : '')
}

function describeRun({ cursor, selection }: CParagraph, run: CTextRun, item: number): string {
  const isBackwards = selection.start > selection.end || run.selectionStart > run.selectionEnd
  let text = ''
  for (let position = 0; position <= run.elements.length; position++) {
    const isAt = (index: number, held: number) => selection.isUsed && index === item && held === position
    const isStart = isAt(selection.start, run.selectionStart)
    const isEnd = isAt(selection.end, run.selectionEnd)
    const isCursor = cursor.index === item && run.cursor === position
    if (isBackwards ? isStart : isEnd) text += ']'
    if (isCursor) text += '|'
    if (isBackwards ? isEnd : isStart) text += '['
    text += describeElement(run, position)
  }
  return text.replace(/¶$/, '')
}

function describeElement(run: CTextRun, position: number): string {
  const element = run.elements[position]
  if (!element) return ''
  if (element.codePoint !== undefined) return String.fromCodePoint(element.codePoint)
  switch (element.kind) {
    case RunElementKind.Tab:
      return '\t'
    case RunElementKind.Break:
      return '\n'
    case RunElementKind.ParagraphEnd:
      return '¶'
    default:
      return `<${element.kind}>`
  }
}
