/*
 * Starts the `cell` frame with a function that loads the application on demand.
 */
import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('cell', () => import('./controller/application'))
