import { existsSync, renameSync, rmSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Builds beside the present app: a till that runs on it keeps its files until all new ones are there. */
export const swapBuild: Plugin = {
  name: 'swap-build',
  apply: ({ build }, { command }) => command === 'build' && !build?.outDir,
  config: () => ({ build: { outDir: 'dist.new' } }),
  writeBundle: {
    order: 'post',
    sequential: true,
    handler() {
      rmSync('dist.old', { recursive: true, force: true })
      if (existsSync('dist')) renameSync('dist', 'dist.old')
      renameSync('dist.new', 'dist')
      rmSync('dist.old', { recursive: true, force: true })
    },
  },
}
