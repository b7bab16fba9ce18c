import { fileURLToPath } from 'node:url'

import vue from '@vitejs/plugin-vue'
import { normalizePath } from 'vite'
import { defineConfig } from 'vitest/config'

import { staticPictures } from './assets/plugin.ts'
import { localBackend } from './backend/vite.ts'
import { needsBackend, preloadPages, sharedFiles } from './build/production.ts'
import { rpx } from './src/utils/rpx.ts'

/** Turns design units in style sheets into lengths: 750rpx are the width of the phone. */
const designUnits = {
  postcssPlugin: 'design-units',
  Declaration(declaration: { value: string }) {
    if (declaration.value.includes('rpx')) declaration.value = rpx(declaration.value)
  },
}

const FIRST_PAGES = ['/pages/launch/index.vue', '/pages/index/index.vue']
const FIRST_FILES = ['/main.ts', ...FIRST_PAGES].map(file => normalizePath(fileURLToPath(new URL(`./src${file}`, import.meta.url))))

export default defineConfig({
  plugins: [
    vue({ template: { transformAssetUrls: false } }),
    staticPictures(),
    localBackend(),
    needsBackend(),
    preloadPages(...FIRST_PAGES),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  css: { postcss: { plugins: [designUnits] } },
  // The first versions that need nothing of src/older.ts. Those before them know the syntax too, but for an `await` at the
  // top level of a file.
  build: {
    target: ['chrome110', 'safari16.4'],
    cssTarget: ['chrome88', 'safari16.4'],
    // Each page names fewer files to fetch, and home waits for nothing that only others need.
    rolldownOptions: {
      output: {
        codeSplitting: { groups: [{ name: sharedFiles(...FIRST_FILES), debugName: 'shared', minShareCount: 15 }] },
        // Ad blockers refuse files that are called "share" or "tracker".
        hashCharacters: 'hex',
        chunkFileNames: 'assets/[hash:12].js',
        assetFileNames: 'assets/[hash:12][extname]',
      },
    },
  },
  // A build beside the running app must not reload it.
  server: { watch: { ignored: ['**/dist*/**'] } },
  test: {
    environment: 'happy-dom',
    environmentOptions: {
      happyDOM: {
        settings: {
          // A web page in an embedded view would be asked for over the network.
          navigation: { disableChildFrameNavigation: true },
          // Pages are there at once.
          device: { prefersReducedMotion: 'reduce' },
        },
      },
    },
    include: ['{src,backend,assets}/**/*.test.ts'],
    // Wherever the tests run, their days are as long as those of the app's users.
    env: { TZ: 'Asia/Shanghai' },
    // A newer Node has a `localStorage` of its own, which would hide the page's.
    execArgv: ['--no-experimental-webstorage'].filter(flag => process.allowedNodeEnvironmentFlags.has(flag)),
    silent: 'passed-only',
    // The first start of the whole app in a file reads all of its modules, which takes long on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    setupFiles: './test/setup.ts',
    server: { deps: { inline: ['vant'] } },
  },
})
