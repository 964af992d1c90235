/*
 * Serves the threshold commands to the host, with slow calculations in a worker.
 */
import '../polyfills'
import { serve } from '../host'
import { readTokenFrom } from '../service'
import { thresholdCommands } from './commands'
import { inWorker } from './inWorker'

readTokenFrom('vx_jwt')
serve(thresholdCommands(inWorker()))
