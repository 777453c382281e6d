import { CRunProps } from '../props/run-props'
import type { CTextRun } from '../run/text-run'

const defaults = new CRunProps().setDefaults().share()

/** What holds for the text of a run: the formatting of its paragraph, of its character style, and its own. */
export function compiledRunProps(run: CTextRun): Readonly<CRunProps> {
  return defaults.copy().merge(run.pr).share()
}
