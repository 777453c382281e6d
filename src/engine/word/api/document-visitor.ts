/*
 * Walks through the runs of a document's main text and reports them to the functions that a script
 * supplies under the names Run, Text, Form and RunEnd. `visit` drives the walk and passes each run
 * to `visitRun` twice, first on entry and then on exit. On entry, neighbouring characters are
 * gathered into one string, so the script gets pieces of text and not single characters.
 */
import { isRecord } from '../../common/scripting/script-values'
import { ScriptFunction } from '../../common/scripting/script-context'
import type { Document } from '../document/document'
import type { CFieldCharGroup } from '../text/fields/complex-field'
import { CFieldChar } from '../text/fields/field-char'
import { shownTextOf } from '../text/fields/field-editing'
import { FieldKind } from '../text/fields/instruction-rows'
import { BreakKind, RunElementKind } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CRunBreak } from '../text/run/simple-elements'
import type { CTextRun } from '../text/run/text-run'
import { ApiObject } from './api-object'
import { ApiRun } from './run'

/** Legacy form field for text. */
class ApiFormField extends ApiObject<CFieldCharGroup> {
  protected readonly kindName = 'formField'

  GetText(): string {
    return shownTextOf(this.element)
  }
}

/** Calls functions of a script for the runs of a text. */
export class ApiDocumentVisitor {
  private readonly hooks: Readonly<Record<string, unknown>>

  constructor(hooks: unknown) {
    this.hooks = isRecord(hooks) ? hooks : {}
  }

  /**
   * A hook that is missing or isn't a script function counts as undefined, so a script may supply
   * just some of them.
   */
  private tell(hook: 'Run' | 'RunEnd' | 'Text' | 'Form', value: unknown): unknown {
    const step = this.hooks[hook]
    // Only the time limit of the whole script applies.
    return step instanceof ScriptFunction ? step.call([value], Infinity).value : undefined
  }

  /** Visits all paragraphs of the main text in reading order. The script is called before and after each run. */
  visit({ paragraphs }: Document): void {
    for (const paragraph of paragraphs) {
      for (const run of runsOf(paragraph)) {
        this.visitRun(run, true)
        this.visitRun(run, false)
      }
    }
  }

  private visitRun(run: CTextRun, isEntered: boolean): unknown {
    // Skipped on entry and on exit alike, so Run and RunEnd stay paired.
    if (run.holdsEndMark() && run.elements.length === 1) return undefined
    if (!isEntered) return this.tell('RunEnd', new ApiRun(run))
    // A script that returns true from Run skips the text and forms of this run. RunEnd still
    // follows, because `visit` ignores the result.
    if (this.tell('Run', new ApiRun(run)) === true) return true
    let text = ''
    const flush = (): void => {
      if (text !== '') this.tell('Text', text)
      text = ''
    }
    // The letter a, a tab, the letter b, an element without a code point and the letter c give two
    // Text calls: "a\tb" and "c".
    for (const element of run.elements) {
      const { codePoint, kind } = element
      if (element instanceof CRunBreak && element.breakKind === BreakKind.Line) text += '\n'
      else if (kind === RunElementKind.Tab) text += '\t'
      else if (codePoint !== undefined) text += String.fromCodePoint(codePoint)
      else flush()
      const field = element instanceof CFieldChar && element.charKind === 'begin' ? element.field : undefined
      // Leaves the rest of this run unreported. The walk goes on with RunEnd and the following
      // runs.
      if (field?.instruction.kind === FieldKind.FormText) return this.tell('Form', new ApiFormField(field))
    }
    flush()
    return undefined
  }
}
