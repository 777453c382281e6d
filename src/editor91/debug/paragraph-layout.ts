/** Developer page with paragraphs of all kinds. */

import { SampleText } from './sample-files/text'
import { openTextPage } from './support/text-page'

openTextPage(new SampleText(98))
