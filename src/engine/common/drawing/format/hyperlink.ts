import { bool, record, string } from '../../base/records/records'

/** Link of a drawing or of its text. Use `openLink` to open it. */
export class CHyperlinkSpec extends record({
  /** Id of a sound that is played. */
  snd: string,
  /** The address, or its id in the document. */
  id: string,
  /** The text that was typed as the address, if it isn't a valid one. */
  invalidUrl: string,
  /** Action in a slide show, in the form "ppaction://…". */
  action: string,
  tgtFrame: string,
  tooltip: string,
  /** Whether the target is added to the visited links. */
  history: bool,
  highlightClick: bool,
  /** Whether a playing sound is stopped. */
  endSnd: bool,
}) {}
