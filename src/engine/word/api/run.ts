/*
 * Wraps a single text run for scripts, which can add text to it, format it or turn it into a link.
 * Edits pass the run to `change`, and a refusal comes back as null, or as false for formatting.
 * The registration at the end supplies the wrapper for text runs.
 */
import { CTextRun } from '../text/run/text-run'
import { applyRunProps } from '../text/run/run-formatting'
import { isTextRun } from '../text/cursor/content-pos'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf } from '../text/cursor/text-walk'
import { parentsOf } from '../text/containers/item-rows'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { registerApiClass } from './api-object'
import { addressOf, ApiInlineItem, linkSelection, type ApiHyperlink } from './hyperlink'
import { change, keepSelection } from './script-change'
import { ApiTextPr } from './text-props'
import { insertText } from './text-places'

export class ApiRun extends ApiInlineItem<CTextRun> {
  protected readonly kindName = 'run'

  /** Adds text at the end of the run. */
  AddText(text: unknown): ApiRun | null {
    const run = this.element
    if (typeof text !== 'string') return null
    if (text === '') return this
    return change([run], null, () => {
      const typed = insertText(run, run.lastPosition, text)
      // The text may land in another run. The caller then gets an object for that run, so that
      // further calls continue there.
      return typed.run === run ? this : new ApiRun(typed.run)
    })
  }

  GetTextPr(): ApiTextPr {
    const run = this.element
    // Once the change is permitted the result is true, whatever `applyRunProps` returns, so false
    // means a refusal.
    return new ApiTextPr(run.pr, request =>
      change([run], false, () => Boolean(applyRunProps(run, request, true)) || true),
    )
  }

  AddHyperlink(link: unknown, tip?: unknown): ApiHyperlink | null {
    const run = this.element
    const { paragraph } = run
    const isLinked = parentsOf(run).some(parent => parent instanceof CHyperlinkContainer)
    const [start, end] = [0, run.lastPosition].map(position => contentPosOf({ run, position }))
    // Empty runs and runs already inside a hyperlink are rejected, which prevents nested links.
    if (!paragraph || !start || !end || run.lastPosition === 0 || isLinked || !addressOf(link)) return null
    return change([run], null, () =>
      keepSelection(() => {
        setSelectionContentPos(paragraph, start, end)
        return linkSelection(paragraph, link, tip)
      }),
    )
  }
}

registerApiClass(element => ('itemKind' in element && isRun(element) ? new ApiRun(element) : undefined))

function isRun(element: object): element is CTextRun {
  return element instanceof CTextRun && isTextRun(element)
}
