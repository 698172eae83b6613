import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

// Tests run in a time zone where it is noon, so that no day ends while they do.
const east = 12 - new Date().getUTCHours()
process.env.TZ ||= `Etc/GMT${east > 0 ? '-' : '+'}${Math.abs(east)}`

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
