import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TextModelDirective } from '@/shared/text-model.directive';
import { CaptchaRowComponent } from './captcha-row.component';
import { NewPasswordComponent } from './new-password.component';

/** What the registration and the password reset are made of. */
export const FORM_IMPORTS = [
  CaptchaRowComponent,
  IonButton,
  IonContent,
  IonHeader,
  IonIcon,
  NewPasswordComponent,
  TextModelDirective,
];
