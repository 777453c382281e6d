import { runWithCode } from '../../common/base/needs-code'
import type { PastedContent } from '../../common/clipboard/clipboard-kinds'
import { blocksFromHtml } from '../../common/clipboard/html/html-walk'
import { payloadAsHtml } from '../../common/clipboard/payload-as-html'
import { plainTextOf } from '../../common/clipboard/plain-text'
import { CRunSpace } from '../../word/text/run/simple-elements'

/** Returns the text of content that is available only as HTML or as a payload. Pictures are left out. */
export async function textOfPasted({ html, payload }: PastedContent): Promise<string | undefined> {
  const content = html ?? (payload === undefined ? undefined : await payloadAsHtml(payload))
  const options = { pictures: new Map(), width: 0, createPicture: () => new CRunSpace() }
  return content && runWithCode(() => plainTextOf(blocksFromHtml(content, options).content))
}
