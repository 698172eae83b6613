import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [vue()],
  test: {
    projects: [
      { extends: true, test: { name: 'unit', include: ['{src,server}/**/*.test.ts'], testTimeout: 60_000, hookTimeout: 60_000 } },
      // One browser serves all journeys; each has a shop of its own.
      {
        extends: true,
        test: {
          name: 'journeys', include: ['e2e/**/*.test.ts'], globalSetup: 'e2e/setup.ts', maxWorkers: 4, sequence: { groupOrder: 1 },
          // A browser may crash under load: that must not cost a release. At one's desk every failure shows.
          retry: process.env.CI ? 1 : 0,
          testTimeout: 180_000, hookTimeout: 180_000, expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
})
