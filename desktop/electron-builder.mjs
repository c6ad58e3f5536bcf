// How the application is packed. Keys, passwords and addresses come from the environment: see the README.
import { readFileSync } from 'node:fs';

const { config, updates } = JSON.parse(readFileSync(new URL('dist/settings.json', import.meta.url), 'utf8'));

export default {
  appId: config.appId,
  productName: config.appName,
  executableName: 'vesk',
  icon: 'icon.png',
  directories: { output: 'out' },
  files: ['dist', 'package.json', { from: `../${config.webDir}`, to: 'app' }],
  linux: { target: 'AppImage', category: 'Utility' },
  mac: { target: ['dmg', 'zip'], category: 'public.app-category.lifestyle' },
  win: { target: 'nsis' },
  publish: updates && { provider: 'generic', url: updates },
};
