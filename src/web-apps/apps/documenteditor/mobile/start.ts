import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('word', () => import('./controller/application'))
