import { bool, record, string } from '../../base/records/records'

/** The link of a drawing or of its text. Only `openLink` opens one. */
export class CHyperlinkSpec extends record({
  /** The id of a sound that is played. */
  snd: string,
  /** The address, or the id under which the document holds it. */
  id: string,
  /** The address as it was typed, when it is none. */
  invalidUrl: string,
  /** "ppaction://…": what a slide show does. */
  action: string,
  tgtFrame: string,
  tooltip: string,
  /** The target joins the visited ones. */
  history: bool,
  highlightClick: bool,
  /** A sound that is playing stops. */
  endSnd: bool,
}) {}
