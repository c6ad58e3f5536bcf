import angular from 'angular-eslint';
import imports from 'eslint-plugin-import';
import { readdirSync } from 'node:fs';
import tseslint from 'typescript-eslint';

/** Imports go one way, in this order; a folder may use itself and what stands before it. */
const FLOORS = [
  ['assets'],
  ['core'],
  ['ui-kit'],
  [
    'rooms',
    'device-cards',
    'dashboards',
    'plugin-pages',
    'plugin-elements',
    'custom-pages',
    'media',
    'history',
    'automation',
    'connections',
    'admin',
  ],
  ['shell'],
  ['onboarding'],
  ['app'],
];

/** Features that may use something of another one, always by the file itself: [who, whose file or folder]. */
const PAIRS = [
  // The screen of a device is made of cards, players and charts; the media page shows that screen.
  ['rooms', 'device-cards'],
  ['rooms', 'media/camera'],
  ['rooms', 'history/device-stat'],
  ['device-cards', 'rooms/device-view'],
  // The player is made of the same ranges and asks the same questions as the device screen.
  ['device-cards', 'rooms/range'],
  ['device-cards', 'rooms/device-kinds.ts'],
  ['dashboards', 'device-cards'],
  ['dashboards', 'media/camera'],
  ['dashboards', 'plugin-pages/plugin-web.component.ts'],
  ['dashboards', 'plugin-elements'],
  ['dashboards', 'rooms/room/room-icons.component.ts'],
  ['dashboards', 'rooms/device-view/stepper.ts'],
  ['plugin-pages', 'plugin-elements'],
  ['history', 'device-cards/preview.component.ts'],
  ['history', 'media/camera'],
  ['admin', 'connections/servers.component.ts'],
];

const walls = FLOORS.flatMap((folders, floor) =>
  folders.map((folder) => {
    const above = FLOORS.slice(floor + 1).flat();
    const beside = folders.filter((other) => other !== folder);
    const except = PAIRS.filter(([who]) => who === folder).map(([, file]) => `./${file}`);
    return { target: `./src/${folder}`, from: './src', except: allowed([...above, ...beside], except) };
  }),
);

/** The rule knows only exceptions: everything in src but the forbidden folders. */
function allowed(forbidden, except) {
  const entries = readdirSync(new URL('./src', import.meta.url));
  return [...entries.filter((entry) => !forbidden.includes(entry)).map((entry) => `./${entry}`), ...except];
}

/** The bases call these themselves; a subclass that has its own switches the base's work off. */
const HOOKS = ['ngOnInit', 'ngOnDestroy', 'ngAfterViewInit', 'ngAfterViewChecked', 'ngOnChanges'];

export default tseslint.config(
  {
    ignores: [
      'www/',
      'dist/',
      'out/',
      '.angular/',
      'android/',
      'ios/',
      'desktop/dist/',
      'desktop/out/',
      '**/node_modules/',
      'src/assets/sprite/sprite.ts',
    ],
  },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended, ...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    plugins: { import: imports },
    settings: { 'import/resolver': { typescript: { project: 'tsconfig.app.json' } } },
    rules: {
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/directive-selector': 'off',
      // Services take constructor arguments, so that a test can write `new LiveState(fakeLog)`.
      '@angular-eslint/prefer-inject': 'off',
      // Outputs are named on followed by the event, throughout the program.
      '@angular-eslint/no-output-on-prefix': 'off',
      '@angular-eslint/no-output-native': 'off',
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'import/no-restricted-paths': ['error', { basePath: import.meta.dirname, zones: walls }],
      'import/no-cycle': ['error', { ignoreExternal: true }],
      'no-restricted-properties': [
        'error',
        { object: 'URL', property: 'canParse', message: 'Phones with iOS 16 lack it: use parseUrl().' },
      ],
      'no-restricted-syntax': [
        'error',
        ...HOOKS.map((hook) => ({
          selector: `ClassDeclaration[superClass.name=/^Base(Control)?Component$/] MethodDefinition[key.name="${hook}"]`,
          message: 'Override the hook of the base (onInit, onDestroy, …): this one belongs to the base.',
        })),
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
    rules: {
      // Focus and keys are handled by the kit's own controls and checked in the journeys.
      '@angular-eslint/template/click-events-have-key-events': 'off',
      '@angular-eslint/template/interactive-supports-focus': 'off',
    },
  },
);
