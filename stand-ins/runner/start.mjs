import { enableCompileCache } from 'node:module'

// Keeps the compiled program between runs: the runner answers its first ping in half the time.
enableCompileCache()
await import('./runner.ts')
