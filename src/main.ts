import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from './app/app.component';
import { APP_CONFIG } from './app/app.config';
import { keepMeantClicks } from './app/meant-clicks';
import { firstLanguage, loadLanguage } from './assets/texts';

/** The controls on a page of their own, for those who build with them. */
const showsGallery = location.hash.startsWith('#kit');

async function start(): Promise<void> {
  keepMeantClicks();
  await loadLanguage(firstLanguage());
  if (showsGallery) {
    const { GalleryComponent } = await import('./ui-kit/gallery/gallery.component');
    document.querySelector('.start-mark')!.remove();
    document.querySelector('app-root')!.replaceWith(document.createElement('app-gallery'));
    await bootstrapApplication(GalleryComponent, APP_CONFIG);
  } else {
    await bootstrapApplication(AppComponent, APP_CONFIG);
  }
}

/** A page around this one could lay something over it, and let people switch their home without knowing. */
function isFramedByOthers(): boolean {
  try {
    return top!.location.origin !== location.origin;
  } catch {
    return true;
  }
}

if (isFramedByOthers()) document.body.replaceChildren();
else start().catch((error: unknown) => console.error(error));
