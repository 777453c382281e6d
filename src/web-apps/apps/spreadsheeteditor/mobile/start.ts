import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('cell', async () => {
  const { LinesEditor } = await import('../../../../engine/common/editor/text-lines/lines-editor')
  return { createEditor: ({ place }) => new LinesEditor('cell', place) }
})
