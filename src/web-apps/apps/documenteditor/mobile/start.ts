import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('word', async () => {
  const { LinesEditor } = await import('../../../../engine/common/editor/text-lines/lines-editor')
  return { createEditor: ({ place }) => new LinesEditor('word', place) }
})
