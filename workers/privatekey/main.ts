/*
 * Starts the private-key worker, choosing its session token before it serves commands.
 */
import '../polyfills'
import { serve } from '../host'
import { readTokenFrom } from '../service'
import { privateKeyCommands } from './commands'

readTokenFrom('vx_jwt_pk')
serve(privateKeyCommands)
