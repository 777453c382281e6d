import { isFixedLayout } from '../../api/documents/file-types'
import { startFrame } from '../../common/mobile/boot/start-frame'

const fileType = new URLSearchParams(location.search).get('fileType') ?? ''
// Hosts also open PDF documents and other files with a fixed layout on this page.
if (fileType === 'pdf' || isFixedLayout(fileType))
  location.replace(location.href.replace('documenteditor', 'pdfeditor'))
else void startFrame('word', () => import('./controller/application'))
