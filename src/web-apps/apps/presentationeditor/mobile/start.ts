import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('slide', async () => {
  const { LinesEditor } = await import('../../../../engine/common/editor/text-lines/lines-editor')
  return {
    createEditor: ({ place, extension }) => new LinesEditor('slide', place, `${extension.FontPath}000.json`),
  }
})
