import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from '@/app.component';
import { appConfig } from '@/app.config';
import { ROUTES } from '@/app.routes';

bootstrapApplication(AppComponent, appConfig(ROUTES)).catch(console.error);
