import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('cell', async () => {
  const [{ startApplication }, { application }] = await Promise.all([
    import('../../common/mobile/main/start-application'),
    import('./controller/application'),
  ])
  return frame => startApplication(frame, application)
})
