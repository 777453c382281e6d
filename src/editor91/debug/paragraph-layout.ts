/** Developer page with paragraphs of all kinds. */

import { SampleText } from './sample-text'
import { openTextPage } from './text-page'

openTextPage(new SampleText(98))
